/*
 * Answers the calls of the app, with a token or without one, and takes uploads and push
 * connections. A call is parsed, then logged by the site's watch, and only inside that does its
 * handler run. Before the handler come the checks: maintenance, account, whether the function is
 * offered, the site policy and last the arguments. Calls with a `callid` keep their answers in the
 * site's state, so that a repeat does not do the work twice.
 */
import { type Context, Hono } from 'hono';
import { z } from 'zod';
import { fail, outcome, refuse } from './failure';
import { openHandlers, siteHandlers } from './functions';
import type { UserCall } from './functions/define';
import { openSiteFunctions, sessionFunctions } from './functions/site';
import type { Token } from './records/accounts';
import type { SiteState } from './state';
import { storeUpload } from './uploads';

const CALL = z.object({
  function: z.string(),
  args: z.record(z.string(), z.unknown()).default({}),
  callid: z.string().optional(),
});
type Call = z.infer<typeof CALL>;

/** The verbs of functions that change something. What a log function records is no more than a view. */
const CHANGES = /_(add|save|update|delete|submit|start|finish|mark)_/;

/** A function as the service sees it, whatever its name. */
interface Handler<Caller> {
  readonly params: z.ZodRawShape;
  /**
   * `args` are what checkArgs made of the call's arguments by `params`, not the raw ones.
   */
  answer(args: unknown, caller: Caller): object;
}
/**
 * The `undefined` makes a lookup by an unknown name something that the compiler wants handled.
 */
type Handlers<Caller> = Readonly<Record<string, Handler<Caller> | undefined>>;

/** The addresses under "/service", which the app calls. */
export function serviceRoutes(site: SiteState): Hono {
  const routes = new Hono();
  routes.post('/call', (context) =>
    answerCall(site, context, (call) => answerUser(site, call, callerOf(site, context))),
  );
  routes.post('/open', (context) => answerCall(site, context, (call) => answerAnyone(site, call)));
  routes.post('/upload', async (context) => {
    const form = await context.req.formData();
    // A text field that is also called "file" is dropped here.
    const parts = form.getAll('file').filter((part) => typeof part !== 'string');
    const files = await Promise.all(
      parts.map(async (part) => ({
        name: part.name,
        type: part.type,
        content: new Uint8Array(await part.arrayBuffer()),
      })),
    );
    // Wrapped in a function so that a missing sign-in fails inside `outcome`, as it does for
    // calls. Without an `itemid` the number is 0.
    const store = () =>
      storeUpload(site, signedIn(site, callerOf(site, context)).account, Number(form.get('itemid')), files);
    return context.json(outcome(store));
  });
  routes.get('/push', (context) => {
    const caller = callerOf(site, context);
    const pushid = context.req.header('device');
    // Both must fit, the owner of the token and the id in the "device" header; somebody else's
    // device counts as not registered.
    const device = site.records.devices.find((own) => own.userid === caller?.userid && own.pushid === pushid);
    return device
      ? context.body(site.pushLane.listen(device), 200, { 'Content-Type': 'text/event-stream' })
      : context.text('This device is not registered.', 404);
  });
  return routes;
}

async function answerCall(site: SiteState, context: Context, answer: (call: Call) => object): Promise<Response> {
  // A body that is no JSON becomes undefined and fails the parse, so it gets the same refusal as a
  // wrong shape. Neither reaches the log.
  const { data: call } = CALL.safeParse(await context.req.json().catch(() => undefined));
  if (!call) {
    return context.json(outcome(() => refuse('invalidvalue', 'This is not the call of a function.')));
  }
  const userid = callerOf(site, context)?.userid;
  return site.watch({ function: call.function, userid, args: call.args }, async () =>
    context.json(outcome(() => answer(call))),
  );
}

export function answerUser(site: SiteState, call: Call, token?: Token): object {
  const caller = signedIn(site, token);
  const handler = findHandler(site, siteHandlers, call.function);
  // An empty `sitepolicy` turns this off. Otherwise the session functions stay open to those who
  // have not accepted yet.
  if (site.settings.sitepolicy && !caller.account.policyaccepted && !(call.function in sessionFunctions)) {
    fail('policy', 'Please read and accept the site policy first.');
  }
  // The verb needs an underscore on both sides: "core_site_get_public_config" holds none of them
  // and is no change.
  const visitor = { ...caller, isChange: CHANGES.test(call.function) };
  const work = () => handler.answer(checkArgs(handler, call.args), visitor);
  // The account's id keeps equal callids of two users apart: "9 x" and "10 x".
  return call.callid ? once(site, `${caller.account.id} ${call.callid}`, work) : work();
}

function answerAnyone(site: SiteState, call: Call): object {
  // The app can still read the public settings, and so learn of the maintenance, while the site is
  // closed.
  if (call.function !== 'core_site_get_public_config') {
    checkOpen(site);
  }
  const handler = findHandler(site, openHandlers, call.function);
  const work = () => handler.answer(checkArgs(handler, call.args), site);
  return call.callid ? once(site, `${call.function} ${call.callid}`, work) : work();
}

function signedIn(site: SiteState, token?: Token): UserCall {
  checkOpen(site);
  // A token whose account is deleted finds nobody and counts as signed out.
  const account = token && site.account(token.userid);
  if (!account) {
    fail('session', 'You are signed out. Please sign in again.');
  }
  account.lastaccess = site.now();
  return { site, account, token };
}

function checkOpen({ settings }: SiteState): void {
  if (settings.maintenanceenabled) {
    fail('maintenance', 'The site is being looked after at the moment. Please try again later.');
  }
}

function findHandler<Caller>(site: SiteState, handlers: Handlers<Caller>, name: string): Handler<Caller> {
  const offered = site.offered().includes(name) && (site.settings.enablewebservices || name in openSiteFunctions);
  // A function that exists only in the other table gets the same answer as one that is switched
  // off.
  return (offered && handlers[name]) || fail('notoffered', 'This site does not offer that.');
}

function checkArgs({ params }: Handler<never>, args: unknown): unknown {
  // Strict: an argument that `params` does not name is refused, not ignored.
  const { data, error } = z.strictObject(params).safeParse(args);
  return error ? refuse('invalidvalue', z.prettifyError(error)) : data;
}

/** Does the work of a `callid` at its first call only. */
function once({ answers }: SiteState, key: string, work: () => object): object {
  // Looking up, working and storing happen without an await, so no second call can slip in
  // between.
  const answer = answers.get(key) ?? outcome(work);
  answers.set(key, answer);
  return answer;
}

export function callerOf({ records }: SiteState, { req }: Context): Token | undefined {
  const header = req.header('authorization');
  return records.tokens.find(({ token }) => header === `Bearer ${token}`);
}
