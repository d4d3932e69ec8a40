// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";

const SITE = "https://quorvi-local.localhost";
const PATH = "/integrations/mercadolibre/complete";
const ADDRESS = SITE + PATH;

afterEach(() => {
  vi.unstubAllEnvs();
  vi.resetModules();
});

async function parse(address: unknown, localBackend = "") {
  vi.stubEnv("VITE_LOCAL_BACKEND_URL", localBackend);
  const { parseMercadoLibreOAuthReturn, parseMercadoPagoOAuthReturn } = await import("./signInReturn");
  return { mercadoLibre: parseMercadoLibreOAuthReturn(address), mercadoPago: parseMercadoPagoOAuthReturn(address) };
}

test.each([
  { query: "?oauth=success&attempt=a-1", status: "success", completionKey: "success:a-1:none" },
  { query: "?oauth=SUCCESS", status: "error", completionKey: "error:without-attempt:none" },
  { query: "?reason=no%20<b>&attempt=%20a.1!_", status: "error", completionKey: "error:a1_:nob" },
  {
    query: `?attempt=${"a".repeat(130)}&reason=${"b".repeat(90)}`,
    status: "error",
    completionKey: `error:${"a".repeat(120)}:${"b".repeat(80)}`,
  },
])("$query tells of $completionKey", async ({ query, ...outcome }) => {
  const { mercadoLibre, mercadoPago } = await parse(ADDRESS + query);
  expect(mercadoLibre).toMatchObject({ ...outcome, internalUrl: `${SITE}/?open=admin&section=marketplaces` });
  expect(mercadoPago).toBeNull();
});

test("Mercado Pago has an address of its own", async () => {
  const { mercadoLibre, mercadoPago } = await parse(`${SITE}/integrations/mercadopago/complete?oauth=success`);
  expect(mercadoPago).toMatchObject({ status: "success", internalUrl: `${SITE}/?open=admin&section=pagos` });
  expect(mercadoLibre).toBeNull();
});

test.each([
  ADDRESS.replace("https", "http"),
  ADDRESS.replace("quorvi-local", "quorvi"),
  ADDRESS.replace("quorvi-local", "la-esquina.quorvi-local"),
  ADDRESS.replace("localhost", "localhost:8443"),
  `${ADDRESS}/`,
  `${ADDRESS}/more`,
  location.origin + PATH,
  "",
  "https://",
  null,
])("%s is no return", async (address) => {
  expect(await parse(address)).toEqual({ mercadoLibre: null, mercadoPago: null });
});

test("beside a local backend people come back to the page that they left, and to no other without https", async () => {
  const backend = "http://127.0.0.1:4400";
  const { mercadoLibre } = await parse(`${location.origin}${PATH}?oauth=success`, backend);
  expect(mercadoLibre?.internalUrl).toBe(`${location.origin}/?open=admin&section=marketplaces`);
  expect((await parse(`http://evil.test${PATH}?oauth=success`, backend)).mercadoLibre).toBeNull();
});
