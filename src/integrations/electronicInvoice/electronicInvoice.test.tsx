/*
 * Follows a typed invoice from the form to a stubbed fetch and back to the two texts that the
 * person reads. A fresh mock takes the place of fetch before each test, so calls are counted per
 * test and no request leaves the machine. The shared payload and typed values describe the same
 * invoice before and after reading, and the helpers fill in, send and read the form. The last
 * table skips the form and calls the sender directly, to test where a long answer is cut.
 */
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";

// Both variables are set before the dynamic imports below. Static imports would be hoisted above
// these lines, and the modules would then load without the values.
vi.stubEnv("VITE_ELECTRONIC_INVOICE_ENDPOINT", "https://facturas.example/apinvoice.php");
vi.stubEnv("VITE_ELECTRONIC_INVOICE_PILOT_SLUGS", "la-esquina");
const { ElectronicInvoicePilotForm } = await import("./ElectronicInvoicePilotForm");
const { ELECTRONIC_INVOICE_RESPONSE_LIMIT_BYTES: LIMIT, sendElectronicInvoiceRequest } = await import(
  "./sendInvoiceRequest"
);
const { isElectronicInvoicePilotStore } = await import("./pilotStores");

const show = prepareTestPage();
const service = vi.fn<typeof fetch>();
beforeEach(() => {
  // The reset drops answers as well as recorded calls, so an unused answer can't leak into the
  // next test.
  service.mockReset();
  vi.stubGlobal("fetch", service);
});
// One test switches to fake timers. Restoring them here also works when that test fails halfway.
afterEach(() => void vi.useRealTimers());

const payload = {
  prefijo: "SETP",
  numero_factura: "SETP990005",
  cliente: { tipo_documento: "13", numero_documento: "52111222", nombre: "Ana Torres", email: "ana@tienda.co" },
  totales: { subtotal: 0, iva: 38_000, total: 38_000.5 },
};
/**
 * The same invoice as a person would type it. The spaces around the name must be trimmed,
 * "38000.50" must become the number 38000.5, and a subtotal of "0" must be accepted. The leftover
 * cliente and totales keys match no input.
 */
const typed = {
  ...payload,
  ...payload.cliente,
  subtotal: "0",
  iva: "38000",
  total: "38000.50",
  nombre: " Ana Torres ",
};

function openForm(values: Partial<Record<keyof typeof typed, string>> = {}) {
  show(<ElectronicInvoicePilotForm storeName="La Esquina" />);
  for (const input of document.querySelectorAll("input")) {
    // Setting the value directly is enough, because the form reads the DOM on submit. The cast
    // merely picks a key whose value is a string.
    input.value = { ...typed, ...values }[input.name as "nombre"];
  }
}

const send = () => click(find("[data-invoice-send]"));
const readView = () => ["status", "response"].map((name) => find(`[data-invoice-${name}]`).textContent);
const waitForView = (...view: string[]) =>
  vi.waitFor(async () => {
    // Lets React apply the updates that are waiting, because the answer's body arrives in several
    // asynchronous steps.
    await act(async () => {});
    expect(readView()).toEqual(view);
  });

test.each([
  { publicSlug: " La-Esquina ", isPilot: true },
  { publicSlug: "otra", isPilot: false },
  { publicSlug: undefined, isPilot: false },
])("a store at '$publicSlug' tries out invoices: $isPilot", ({ publicSlug, isPilot }) => {
  expect(isElectronicInvoicePilotStore({ id: "s1", publicSlug })).toBe(isPilot);
});

test("what was typed is sent once, and the answer is read as text", async () => {
  openForm();
  service.mockResolvedValue(new Response('{"estado":"creada","nota":"<b>1</b>"}', { status: 201 }));
  send();
  // There is no wait before this line: the view must change within the click itself, before the
  // service has answered.
  expect(readView()).toEqual(["Esperando respuesta del servidor...", ""]);
  expect(findButton("Enviando...")).toHaveProperty("disabled", true);
  expect([...document.querySelectorAll("input")].every(({ readOnly }) => readOnly)).toBe(true);
  // The JSON is indented again by two spaces, and the tags appear as plain characters because
  // React escapes text.
  await waitForView("HTTP 201 · Respuesta recibida", '{\n  "estado": "creada",\n  "nota": "<b>1</b>"\n}');
  expect(findButton("Crear factura")).toHaveProperty("disabled", false);
  // The empty default keeps the destructuring from throwing when there was no call, so the
  // expectations below report the failure.
  const [[address, request] = []] = service.mock.calls;
  expect(address).toBe("https://facturas.example/apinvoice.php");
  // Comparing the strings also checks the order and nesting of the keys, which comparing objects
  // would not do fully.
  expect(request?.body).toBe(JSON.stringify(payload));
  expect(request).toMatchObject({ credentials: "omit", redirect: "error", referrerPolicy: "no-referrer" });
  expect(service).toHaveBeenCalledOnce();
});

// The cases for the e-mail and the decimals come from the browser's checks, and the others from
// the payload reader. In the last case two fields are wrong, and IVA is named because it is read
// before the total.
test.each([
  { values: { nombre: "  " }, status: "Completa el campo Nombre del cliente." },
  { values: { subtotal: "" }, status: "Subtotal debe ser un número mayor o igual a cero." },
  { values: { email: "ana@" }, status: "Revisa el campo Correo electrónico. Constraints not satisfied" },
  { values: { total: "38000.505" }, status: "Revisa el campo Total. Constraints not satisfied" },
  { values: { iva: "-1", total: "" }, status: "IVA debe ser un número mayor o igual a cero." },
])("$status", ({ values, status }) => {
  openForm(values);
  send();
  expect(readView()).toEqual([status, "No se envió ninguna petición."]);
  expect(service).not.toHaveBeenCalled();
});

/**
 * Must stay equal to the sentence in describeFailure.
 */
const MAYBE_SENT = "La petición pudo haber sido procesada. Comprueba el resultado con el proveedor antes de repetirla.";

test("a request that fails, or takes too long, may have made an invoice all the same", async () => {
  openForm();
  service.mockRejectedValueOnce(new TypeError("Failed to fetch"));
  send();
  await waitForView(
    "No se pudo leer la respuesta (conexión, CORS o política de seguridad).",
    `Error: Failed to fetch\n\n${MAYBE_SENT}`,
  );
  // The fake clock has to be in place before the second request, or its time limit would run on
  // the real one.
  vi.useFakeTimers();
  // Like the real fetch, this one rejects when its signal is aborted. The empty message makes the
  // view fall back to its own reason.
  service.mockImplementationOnce((_, request) => {
    return new Promise((_resolve, reject) => {
      request?.signal?.addEventListener("abort", () => reject(new Error("")));
    });
  });
  send();
  // Exactly the hook's limit of 20 seconds, so the timer fires and aborts the request.
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  expect(readView()).toEqual([
    "Tiempo de espera agotado.",
    `Error: No se recibió una respuesta del servidor.\n\n${MAYBE_SENT}`,
  ]);
});

test("whoever closes the form ends its request, and finds an empty one next time", () => {
  openForm();
  // This promise never settles, so the request is still running when the form is removed.
  service.mockReturnValue(new Promise(() => {}));
  send();
  show(null);
  expect(service.mock.lastCall?.[1]?.signal?.aborted).toBe(true);
  show(<ElectronicInvoicePilotForm storeName="La Esquina" />);
  expect(find<HTMLInputElement>("[name=nombre]").value).toBe("");
  expect(readView()).toEqual(["Sin peticiones enviadas.", "La respuesta aparecerá aquí."]);
});

// The limit counts bytes, not letters. In the last case ñ takes two bytes in UTF-8, so the body is
// one byte over the limit and the cut falls inside that letter. The decoder holds the half letter
// back, and the text ends after LIMIT - 1 letters without a replacement sign.
test.each([
  { what: "an empty answer", body: null, text: "(Respuesta vacía)" },
  { what: "an error's page", body: "<h1>Error</h1>", status: 500, text: "<h1>Error</h1>" },
  { what: "as much as is read", body: "a".repeat(LIMIT), text: "a".repeat(LIMIT) },
  { what: "a byte more", body: "a".repeat(LIMIT + 1), text: "a".repeat(LIMIT), truncated: true },
  { what: "half a letter at the end", body: `${"a".repeat(LIMIT - 1)}ñ`, text: "a".repeat(LIMIT - 1), truncated: true },
])("$what", async ({ body, text, status = 200, truncated = false }) => {
  service.mockResolvedValue(new Response(body, { status }));
  const answer = await sendElectronicInvoiceRequest(payload, new AbortController().signal);
  expect(answer).toEqual({ status, ok: status === 200, text, truncated });
});
