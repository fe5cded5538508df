/*
 * Serves a small sum inside a frame and tells the window around it how it went. Each form carries
 * the id of its challenge, so the handler remembers nothing between requests. A right answer
 * yields a token, which `tell` writes into the page's script; anything else draws a new challenge.
 */
import { Hono } from 'hono';
import { html } from 'hono/html';
import { CAPTCHA_SECONDS, makeChallenge, solveChallenge } from '../accounts/captcha';
import type { SiteState } from '../state';
import { type Markup, page } from './layout';

/**
 * Its type is what `challengeForm` asks for, so another language needs the same keys to compile.
 */
const ENGLISH = {
  title: 'Are you a person?',
  question: 'How much is',
  wrong: 'Not quite. Try this one.',
  send: 'Send',
  done: 'Thank you!',
};
const TEXTS = {
  en: ENGLISH,
  es: {
    title: '¿Eres una persona?',
    question: '¿Cuánto es',
    wrong: 'No exactamente. Prueba con esta.',
    send: 'Enviar',
    done: '¡Gracias!',
  },
};

/** Asks what machines do not answer, and tells the window that holds it. */
export function captchaPage(site: SiteState): Hono {
  const pages = new Hono();

  pages.on(['GET', 'POST'], '/login/captcha.php', async (context) => {
    const language = context.req.query('lang') === 'es' ? 'es' : 'en';
    const texts = TEXTS[language];
    const { id, answer } = await context.req.parseBody<Record<string, string>>();
    // A first visit brings no id, so nothing is solved and no error shows. With an id but no token
    // the answer was wrong, and the form says so above a new sum.
    const token = id && solveChallenge(site, id, answer);
    const content = token ? html`<p>${texts.done}</p>` : challengeForm(site, texts, id !== undefined);
    // Both delays count from the loading of the page: the answer goes out at once, the expiry
    // after `CAPTCHA_SECONDS`, also on a page that was solved.
    const script = (token ? tell({ answer: token }) : '') + tell({ expired: true }, CAPTCHA_SECONDS);
    // Only the app may hold the page, so only the app hears the answer.
    context.header('Content-Security-Policy', `frame-ancestors ${site.appOrigins.join(' ')}`);
    return context.html(page(site, texts.title, content, { language, script }));
  });
  return pages;
}

/**
 * Terms of 3 and 4 read "3 + 4?". When `wasWrong` is false, the template leaves the first line
 * out.
 */
function challengeForm(site: SiteState, texts: typeof ENGLISH, wasWrong: boolean): Markup {
  const { id, terms } = makeChallenge(site);
  return html`
    ${wasWrong && html`<p class="error" role="alert">${texts.wrong}</p>`}
    <form method="post">
      <input type="hidden" name="id" value="${id}" />
      <label
        >${texts.question} ${terms.join(' + ')}? <input name="answer" inputmode="numeric" autocomplete="off" required
      /></label>
      <button>${texts.send}</button>
    </form>
  `;
}

/**
 * The '*' names no receiver; which origins can be the parent is settled by the `frame-ancestors`
 * header.
 */
function tell(message: { answer: string } | { expired: true }, seconds = 0): string {
  return `setTimeout(() => parent.postMessage(${JSON.stringify(message)}, '*'), ${seconds * 1000});`;
}
