// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";

const LOCAL_BACKEND = "http://127.0.0.1:4400";
const OFFICIAL = "https://auth.mercadolibre.com.co/authorization?state=1";
const LOCAL = `${LOCAL_BACKEND}/sample-marketplace/authorization?state=1`;

afterEach(() => {
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
  vi.resetModules();
});

async function open(address: string | undefined, localBackend = "") {
  vi.stubEnv("VITE_LOCAL_BACKEND_URL", localBackend);
  const { openMercadoLibreAuthorization } = await import("./openAuthorization");
  const location = { assign: vi.fn() };
  const failure = await openMercadoLibreAuthorization(address, location).catch(({ message }) => message);
  return failure ?? location.assign.mock.calls.flat();
}

const refused = "Mercado Libre devolvio una URL de autorizacion invalida.";

test.each([
  { address: ` ${OFFICIAL} `, outcome: [OFFICIAL] },
  { address: OFFICIAL.toUpperCase(), outcome: [OFFICIAL.toUpperCase()] },
  { address: OFFICIAL.replace("https", "http"), outcome: refused },
  { address: OFFICIAL.replace(".co/", ".co.evil.test/"), outcome: refused },
  { address: undefined, outcome: refused },
  { address: LOCAL, outcome: refused },
  { address: LOCAL, localBackend: LOCAL_BACKEND, outcome: [LOCAL] },
  { address: `${LOCAL_BACKEND}/elsewhere`, localBackend: LOCAL_BACKEND, outcome: refused },
])("$address beside the backend '$localBackend': $outcome", async ({ address, localBackend, outcome }) => {
  expect(await open(address, localBackend)).toEqual(outcome);
});

test("in the Android shell the marketplace opens above the application", async () => {
  const shell = openAndroidShell({ Browser: { open: undefined } });
  expect(await open(OFFICIAL)).toEqual([]);
  const options = { url: OFFICIAL, presentationStyle: "popover" };
  expect(shell.calls).toEqual([{ plugin: "Browser", method: "open", options }]);
});
