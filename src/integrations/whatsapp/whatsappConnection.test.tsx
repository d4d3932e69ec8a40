/*
 * Checks how Meta's script is loaded and how a number is connected through the real client, with
 * the test playing Meta's part. A fake `FB` on the window stands for the loaded script, the login
 * callback delivers the code, and window messages deliver the account. The two arrive separately
 * and in either order, which is what the table of signups varies. Script elements, `FB` and the
 * timers are shared by all tests here, so they are reset after each one.
 */
import { afterEach, expect, test, vi } from "vitest";
import { metaSignup } from "../../core/settings/deploymentSettings";
import { loadMetaSdk, type MetaLoginResponse } from "./metaSdk";
import { createWhatsappNotificationsClient } from "./whatsappClient";

const place = { ownerUid: "ana", storeId: "s1" };
const embeddedSignup = { available: true, appId: "app", configurationId: "config" };
/**
 * Searches the page anew at each call. `querySelectorAll` also finds several elements with the
 * same id, so a script that was added twice would be counted twice.
 */
const listScripts = () => [...document.querySelectorAll<HTMLScriptElement>("script#facebook-jssdk")];

afterEach(() => {
  for (const script of listScripts()) script.remove();
  window.FB = undefined;
  vi.useRealTimers();
});

/** Simulates that Meta's script has loaded. The test decides what its window answers. */
function bringSdk(): { init: ReturnType<typeof vi.fn>; answerLogin: (response: MetaLoginResponse) => void } {
  const sdk = { init: vi.fn(), login: vi.fn() };
  window.FB = sdk;
  // Looks up the callback only when the answer is given, because `login` hasn't been called yet
  // when the fake is made.
  return { init: sdk.init, answerLogin: (response) => sdk.login.mock.lastCall?.[0](response) };
}

test("all who need Meta's script wait for one element, and a failed one makes way for the next", async () => {
  const attempts = [loadMetaSdk("one"), loadMetaSdk("two")];
  const [script] = listScripts();
  expect(listScripts()).toHaveLength(1);
  expect(script).toMatchObject({ src: metaSignup.scriptUrl, crossOrigin: "anonymous" });
  // One error event has to reject both attempts, since they wait for the same element.
  script?.dispatchEvent(new Event("error"));
  for (const attempt of attempts) {
    await expect(attempt).rejects.toThrow("No pudimos cargar el inicio de sesión de Meta.");
  }
  // If the failed element stayed, later callers would wait for a script that can't load any more.
  expect(listScripts()).toEqual([]);

  const again = [loadMetaSdk("one"), loadMetaSdk("two")];
  expect(listScripts()).toHaveLength(1);
  const { init } = bringSdk();
  // Meta's script calls this function once it is ready, so `FB` has to be in place before it.
  window.fbAsyncInit?.();
  await Promise.all(again);
  // Sharing the element doesn't mean sharing the settings: each caller initialises with its own
  // app id, in the order of the calls.
  expect(init.mock.calls.map(([{ appId }]) => appId)).toEqual(["one", "two"]);
});

test.each([
  { what: "nothing comes", bring: () => vi.advanceTimersByTime(15_000), message: /^Meta tardó demasiado en cargar/ },
  { what: "it brings nothing", bring: () => window.fbAsyncInit?.(), message: /^Meta cargó el SDK, pero/ },
])("where $what, the script is taken away", async ({ bring, message }) => {
  // Has to come before the load, so that its time limit runs on the fake clock. In the second case
  // the ready function is called while `FB` is still undefined.
  vi.useFakeTimers();
  const attempt = loadMetaSdk("app");
  bring();
  await expect(attempt).rejects.toThrow(message);
  expect(listScripts()).toEqual([]);
});

/**
 * One thing that happens in Meta's window. Steps that send a message ignore the argument.
 */
type Step = (answerLogin: (response: MetaLoginResponse) => void) => void;
const code: Step = (answerLogin) => answerLogin({ authResponse: { code: "secret" } });
const noCode: Step = (answerLogin) => answerLogin({ authResponse: null });
/**
 * Uses an accepted origin unless another is given. Events are dispatched synchronously, so the
 * messages arrive in the order of the steps.
 */
const send =
  (message: unknown, origin = metaSignup.origins[0]): Step =>
  () =>
    void window.dispatchEvent(new MessageEvent("message", { data: message, origin }));
const tell = (event: string, data: object = {}) => ({ type: "WA_EMBEDDED_SIGNUP", event, data });
const finish = tell("FINISH", { waba_id: "account", phone_number_id: "number" });
/**
 * The same answer as `finish`, but as JSON text and with other field names. Both forms have to
 * give the same request.
 */
const finishInCamelCase = JSON.stringify(tell("FINISH", { wabaId: "account", phoneNumberId: "number" }));
const cancelled = "La conexión con Meta fue cancelada o no se completó.";
const withoutCode = "Meta no entregó el código de autorización.";
const tooLate = "Meta tardó demasiado en completar la conexión. Inténtalo nuevamente.";

// The first decisive event settles the outcome. A missing code followed by "CANCEL" fails for want
// of the code, while the reverse order counts as cancelled. A "CANCEL" from a foreign origin, text
// that isn't valid JSON and other events must change nothing.
test.each<{ name: string; steps: Step[]; failure?: string }>([
  { name: "code, then account", steps: [code, send(finish)] },
  { name: "account, then code", steps: [send(finishInCamelCase), code] },
  {
    name: "strangers' messages",
    steps: [send(tell("CANCEL"), "https://stranger.test"), send("{"), code, send(finish)],
  },
  { name: "other messages", steps: [send({ type: "other", event: "CANCEL" }), send(tell("NEXT")), code, send(finish)] },
  { name: "a closed window", steps: [noCode, send(tell("CANCEL"))], failure: withoutCode },
  { name: "a cancelled signup", steps: [send(tell("CANCEL")), noCode], failure: cancelled },
  { name: "an error after the code", steps: [code, send(tell("ERROR"))], failure: cancelled },
  {
    name: "no number",
    steps: [code, send(tell("FINISH", { waba_id: "account" }))],
    failure: "Meta finalizó sin identificar la cuenta o el número de WhatsApp.",
  },
  { name: "a code alone", steps: [code, () => vi.advanceTimersByTime(90_000)], failure: tooLate },
])("connecting a number: $name", async ({ steps, failure }) => {
  vi.useFakeTimers();
  const { answerLogin } = bringSdk();
  const callFunction = vi.fn(async () => ({ connection: { status: "connected" } }));
  const answer = createWhatsappNotificationsClient({ callFunction }).connect({ ...place, embeddedSignup });
  const outcome = expect(answer);
  // Starts listening before the steps run, so that a rejection during them already has a handler.
  const settled = failure ? outcome.rejects.toThrow(failure) : outcome.resolves.toMatchObject({ connection: {} });
  // `connect` reaches the login asynchronously. A step that answered earlier would find no
  // callback and do nothing.
  await vi.waitFor(() => expect(window.FB?.login).toHaveBeenCalled());
  for (const step of steps) step(answerLogin);
  await settled;
  const request = { ...place, code: "secret", wabaId: "account", phoneNumberId: "number" };
  // A failed signup must not call the cloud at all. A successful one calls it once, with the place
  // and Meta's result but without the signup's settings.
  expect(callFunction.mock.calls).toEqual(failure ? [] : [["whatsappCompleteEmbeddedSignup", request]]);
});

test("a test has an id of its own, unless it is sent again", async () => {
  const callFunction = vi.fn(async (_name: string, _payload: object) => ({}));
  const client = createWhatsappNotificationsClient({ callFunction });
  const request = { ...place, to: "573001234567", eventType: "order_created", testConsentAccepted: true };
  await client.testNotification(request);
  await client.testNotification({ ...request, eventId: "given" });
  const ids = callFunction.mock.calls.map(([, payload]) => (payload as { eventId: string }).eventId);
  // The prefix "admin_test_" has 11 characters, so 149 more reach the limit of 160. The given id
  // wins because the request is spread after the generated one.
  expect(ids).toEqual([expect.stringMatching(/^admin_test_[\w-]{10,149}$/), "given"]);
});
