// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "../native/testing/androidShell";

vi.stubEnv("VITE_WOMPI_CHECKOUT_URL", "https://checkout.wompi.test/p/");
vi.stubEnv("VITE_EPAYCO_SCRIPT_URL", "https://epayco.test/checkout.js");
vi.stubEnv("VITE_BOLD_SCRIPT_URL", "https://bold.test/button.js");
vi.stubEnv("VITE_MERCADO_PAGO_AUTHORIZATION_HOST", "auth.mercadopago.test");
const { launchCatalogCheckout, openMercadoPagoAuthorization } = await import("./checkoutLaunchers");

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  document.head.replaceChildren();
  document.body.replaceChildren();
});

const findScript = () => document.querySelector<HTMLScriptElement>("script");

test.each([
  { from: "tienda.test", to: "https://pay.test/1", isOpened: true },
  { from: "tienda.test", to: "http://pay.test/1", isOpened: false },
  { from: "tienda.test", to: "http://127.0.0.1:4400/1", isOpened: false },
  { from: "luz.quorvi.localhost", to: "http://127.0.0.1:4400/1", isOpened: true },
  { from: "localhost", to: "http://127.0.0.1.evil.test/1", isOpened: false },
  { from: "localhost", to: "javascript:alert(1)", isOpened: false },
])("a payment from $from at $to: $isOpened", async ({ from, to, isOpened }) => {
  const location = { assign: vi.fn(), hostname: from };
  const launch = launchCatalogCheckout({ type: "redirect", redirectUrl: to }, location);
  if (isOpened) await launch;
  else await expect(launch).rejects.toThrow("La pasarela no devolvio un checkout valido.");
  expect(location.assign.mock.calls).toEqual(isOpened ? [[to]] : []);
});

test("a store's gateway account is linked on the gateway's own page alone", async () => {
  const location = { assign: vi.fn(), hostname: "tienda.test" };
  const addresses = [undefined, "https://evil.test/authorization", "https://auth.mercadopago.test/authorization/x"];
  for (const address of addresses) {
    await expect(openMercadoPagoAuthorization(address, location)).rejects.toThrow("URL de autorizacion invalida");
  }
  expect(location.assign).not.toHaveBeenCalled();
  await openMercadoPagoAuthorization(" https://auth.mercadopago.test/authorization?id=1 ", location);
  expect(location.assign.mock.calls).toEqual([["https://auth.mercadopago.test/authorization?id=1"]]);
});

test("in the Android shell Mercado Pago opens above the application", async () => {
  const bridge = openAndroidShell({ Browser: { open: undefined } });
  const { openMercadoPagoAuthorization } = await import("./checkoutLaunchers");
  const location = { assign: vi.fn(), hostname: "localhost" };
  await openMercadoPagoAuthorization("https://auth.mercadopago.test/authorization", location);
  const options = { url: "https://auth.mercadopago.test/authorization", presentationStyle: "popover" };
  expect(bridge.calls).toEqual([{ plugin: "Browser", method: "open", options }]);
  expect(location.assign).not.toHaveBeenCalled();
});

test("Wompi gets the fields that have a value", async () => {
  const location = { assign: vi.fn(), hostname: "tienda.test" };
  const payment = { publicKey: "pk", amountInCents: 4_500, reference: "r1", signature: "s&1", redirectUrl: "" };
  await launchCatalogCheckout({ type: "wompi_checkout", ...payment }, location);
  const fields = "public-key=pk&currency=COP&amount-in-cents=4500&reference=r1&signature%3Aintegrity=s%261";
  expect(location.assign.mock.calls).toEqual([[`https://checkout.wompi.test/p/?${fields}`]]);
});

test.each([
  { fate: "didn't arrive", event: "error" },
  { fate: "arrived without what it is for", event: "load" },
])("a payment script that $fate is asked for again by the next launch", async ({ event }) => {
  const checkout = { type: "epayco_checkout", providerSessionId: "s1" } as const;
  const first = launchCatalogCheckout(checkout);
  findScript()?.dispatchEvent(new Event(event));
  await expect(first).rejects.toThrow();
  document.head.replaceChildren();

  const second = launchCatalogCheckout(checkout);
  const open = vi.fn();
  const configure = vi.fn().mockReturnValue({ open });
  vi.stubGlobal("ePayco", { checkout: { configure } });
  findScript()?.dispatchEvent(new Event("load"));
  await second;
  expect(configure).toHaveBeenCalledWith({ sessionId: "s1", type: "standard", test: false });
  expect(open).toHaveBeenCalledOnce();
});

test("Bold's button is clicked out of sight, and a launch without one leaves nothing behind", async () => {
  vi.useFakeTimers();
  const payment = { type: "bold_button", apiKey: "k", amount: 4_500, orderId: "o1", integritySignature: "s" } as const;
  const opened = launchCatalogCheckout(payment);
  const script = findScript();
  expect(script?.dataset).toMatchObject({ boldButton: "dark-L", amount: "4500", description: "Pedido Quorvi" });
  const button = document.createElement("button");
  const click = vi.spyOn(button, "click");
  script?.dispatchEvent(new Event("load"));
  script?.after(button);
  await vi.advanceTimersByTimeAsync(50);
  await opened;
  expect(click).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(1_000);

  const failed = launchCatalogCheckout(payment).catch((error: Error) => error.message);
  findScript()?.dispatchEvent(new Event("load"));
  await vi.advanceTimersByTimeAsync(5_050);
  expect(await failed).toBe("Bold no pudo abrir su boton de pago.");
  expect(document.body.children).toHaveLength(0);
});
