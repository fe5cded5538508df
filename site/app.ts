import { type Context, Hono, type MiddlewareHandler } from 'hono';
import { cors } from 'hono/cors';
import { html, raw } from 'hono/html';
import { type ControlName, type ControlParameters, type ControlResult, runControl } from './control';
import { ConnectionBroken } from './disturbances';
import { makeState } from './make-state';
import { accountPages } from './pages/accounts';
import { captchaPage } from './pages/captcha';
import { enrolmentPages } from './pages/enrolment';
import { itemPages } from './pages/items';
import { page } from './pages/layout';
import { POLICY } from './pages/policy';
import { signInPages } from './pages/sign-in';
import { NOBODY } from './seed/pictures';
import { serveFile } from './serve-file';
import { callerOf, serviceRoutes } from './service';
import type { SiteState } from './state';
import { answerTokenRequest } from './token';

export interface SiteOptions {
  /** Where the site is reached. Its file addresses begin with it. */
  readonly address?: string;
  /** Where the app runs: no other origin may call the site from a browser. */
  readonly appOrigins?: readonly string[];
}

export interface Site {
  readonly address: string;
  readonly app: Hono;
  readonly state: SiteState;
  /** What tests may do; `site/control.ts` lists it. */
  control<Name extends ControlName>(name: Name, parameters: ControlParameters<Name>): ControlResult<Name>;
}

/** Makes a fresh site. It needs nothing of Node, so that it runs in the app's own unit tests, too. */
export function createSite({
  address = 'http://site.localhost:8200',
  appOrigins = ['http://app.localhost:8100'],
}: SiteOptions = {}): Site {
  const state = makeState(address, appOrigins);
  const app = new Hono();

  app.onError((error, context) => {
    if (error instanceof ConnectionBroken) {
      throw error;
    }
    console.error(error);
    return context.text('Something went wrong.', 500);
  });
  app.post('/control', (context) => answerControl(state, context));
  ['/service/*', '/login/token.php', '/pluginfile.php/*', '/theme/*'].forEach((path) =>
    app.use(path, allowApp(state), tellTime(state)),
  );
  app.use(watchAddresses(state));
  addAppAddresses(app, state);
  addPages(app, state);
  return { address, app, state, control: (name, parameters) => runControl(state, name, parameters) };
}

function allowApp({ appOrigins }: SiteState): MiddlewareHandler {
  return cors({
    origin: [...appOrigins],
    allowHeaders: ['Authorization', 'Content-Type', 'Range', 'Device'],
    exposeHeaders: ['Content-Length', 'Content-Range', 'Accept-Ranges', 'Date'],
  });
}

/** By its own clock, which tests may move. */
function tellTime(site: SiteState): MiddlewareHandler {
  return async (context, next) => {
    await next();
    context.header('Date', new Date(site.now() * 1000).toUTCString());
  };
}

/** Functions are logged and disturbed by their name, all else by its address. */
function watchAddresses(site: SiteState): MiddlewareHandler {
  return async (context, next) => {
    const address = new URL(context.req.url).pathname;
    if (address === '/service/call' || address === '/service/open') {
      return next();
    }
    return site.watch({ address, userid: callerOf(site, context)?.userid }, async () => {
      await next();
      return context.res;
    });
  };
}

/** What the app calls from its own origin. */
function addAppAddresses(app: Hono, site: SiteState): void {
  app.route('/service', serviceRoutes(site));
  app.post('/login/token.php', (context) => answerTokenRequest(site, context));
  app.get('/pluginfile.php/*', (context) => {
    const address = new URL(context.req.url);
    const key = address.searchParams.get('key');
    const caller = callerOf(site, context) ?? site.records.tokens.find(({ filekey }) => filekey === key);
    return serveFile(site, address, caller && site.account(caller.userid), context.req.header('range'));
  });
  app.get('/theme/image.php', () => new Response(NOBODY, { headers: { 'content-type': 'image/svg+xml' } }));
}

/** What people open in a browser. */
function addPages(app: Hono, site: SiteState): void {
  app.use(async (context, next) => {
    if (!site.settings.maintenanceenabled) {
      return next();
    }
    const message = html`<p>${raw(site.settings.maintenancemessage ?? 'Please come back later.')}</p>`;
    return context.html(page(site, 'We are looking after the site', message), 503);
  });
  app.get('/policy', (context) => context.html(page(site, 'How we work together', POLICY)));
  site.features.forEach((feature) => feature.addPages?.(app, site));
  app.route('/', signInPages(site));
  app.route('/', accountPages(site));
  app.route('/', captchaPage(site));
  app.route('/', itemPages(site));
  app.route('/', enrolmentPages(site));
}

/** Only JSON: a page of another origin cannot send it without being asked first. */
async function answerControl(site: SiteState, { req, json, text }: Context): Promise<Response> {
  if (!req.header('content-type')?.startsWith('application/json')) {
    return text('Send JSON.', 415);
  }
  const { control, ...parameters } = await req.json();
  try {
    return json(runControl(site, control, parameters) ?? {});
  } catch (error) {
    return text(`${control}: ${error}`, 400);
  }
}
