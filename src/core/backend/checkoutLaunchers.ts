import { openOutsidePage } from "../native/inAppBrowser";
import {
  boldScriptUrl,
  epaycoScriptUrl,
  mercadoPagoAuthorizationHost,
  wompiCheckoutUrl,
} from "../settings/paymentSettings";
import { parseAddress } from "../settings/storeAddresses";

/**
 * Opens the gateway's page for a payment that the cloud has prepared. Its keys and signatures are for that one payment;
 * they are handed on and not kept.
 */
export type CatalogCheckout = RedirectCheckout | WompiCheckout | EpaycoCheckout | BoldCheckout;

interface RedirectCheckout {
  type: "redirect";
  redirectUrl: string;
}

interface WompiCheckout {
  type: "wompi_checkout";
  publicKey: string;
  currency?: string;
  amountInCents: number | string;
  reference: string;
  signature: string;
  expirationTime?: string;
  redirectUrl?: string;
}

interface EpaycoCheckout {
  type: "epayco_checkout";
  providerSessionId: string;
  test?: boolean;
}

interface BoldCheckout {
  type: "bold_button";
  apiKey: string;
  amount: number | string;
  currency?: string;
  orderId: string;
  integritySignature: string;
  redirectionUrl?: string;
  description?: string;
  expirationDate?: number | string;
}

/** The object that ePayco's script puts on the window. */
interface Epayco {
  checkout?: { configure?(options: { sessionId: string; type: "standard"; test: boolean }): { open(): void } };
}

type PageLocation = Pick<Location, "assign" | "hostname">;

const BOLD_LIMIT_MS = 5_000;
const BOLD_CHECK_MS = 50;
const BOLD_REMOVAL_MS = 1_000;

/** The cloud's answer may lack a checkout, or name a gateway that this deployment doesn't use. */
export async function launchCatalogCheckout(
  checkout: CatalogCheckout | null | undefined,
  location: PageLocation = window.location,
): Promise<void> {
  if (checkout?.type === "redirect" && isSafeToPayAt(checkout.redirectUrl, location)) {
    location.assign(checkout.redirectUrl);
  } else if (checkout?.type === "wompi_checkout" && wompiCheckoutUrl) openWompiCheckout(checkout, location);
  else if (checkout?.type === "epayco_checkout" && epaycoScriptUrl) await openEpaycoCheckout(checkout);
  else if (checkout?.type === "bold_button" && boldScriptUrl) await openBoldPaymentButton(checkout);
  else throw new Error("La pasarela no devolvio un checkout valido.");
}

/**
 * Whether payment data may go to this address. On this machine, where development has its gateways, plain HTTP will do,
 * since nobody can listen.
 */
function isSafeToPayAt(redirectUrl: string, { hostname }: PageLocation): boolean {
  const address = parseAddress(redirectUrl);
  if (address?.protocol === "https:") return true;
  return address?.protocol === "http:" && [address.hostname, hostname].every((host) => LOOPBACK_HOST.test(host));
}

const LOOPBACK_HOST = /^(127\.\d+\.\d+\.\d+|\[::1\]|(.+\.)?localhost)$/;

/** The page where a store allows Quorvi to take payments through its Mercado Pago account. */
export async function openMercadoPagoAuthorization(
  authorizationUrl: string | undefined,
  location: PageLocation = window.location,
): Promise<void> {
  const address = parseAddress(authorizationUrl?.trim() ?? "");
  const isValid =
    address?.protocol === "https:" &&
    address.host === mercadoPagoAuthorizationHost &&
    address.pathname === "/authorization";
  if (!isValid) throw new Error("Mercado Pago devolvio una URL de autorizacion invalida.");
  await openOutsidePage(address.href, location);
}

/**
 * Sends the gateway's form as an address. Browsers stop a form whose answer leads on to a site that our policy doesn't
 * name, and the buyer would press "pay" for nothing.
 */
function openWompiCheckout(checkout: WompiCheckout, location: PageLocation): void {
  const fields = {
    "public-key": checkout.publicKey,
    currency: checkout.currency || "COP",
    "amount-in-cents": checkout.amountInCents,
    reference: checkout.reference,
    "signature:integrity": checkout.signature,
    "expiration-time": checkout.expirationTime,
    "redirect-url": checkout.redirectUrl,
  };
  const address = new URL(wompiCheckoutUrl);
  for (const [name, value] of Object.entries(fields)) {
    if (value !== undefined && value !== null && value !== "") address.searchParams.set(name, String(value));
  }
  location.assign(address.href);
}

/**
 * The script that is being loaded, shared by all launches. One that failed, or came without its global, is loaded
 * again.
 */
let epaycoLoad: Promise<void> | undefined;

async function openEpaycoCheckout({ providerSessionId, test }: EpaycoCheckout): Promise<void> {
  const readEpayco = () => (globalThis as { ePayco?: Epayco }).ePayco;
  if (!readEpayco()) {
    epaycoLoad ??= loadScript(epaycoScriptUrl, document.head).finally(() => {
      epaycoLoad = undefined;
    });
    await epaycoLoad;
  }
  const { checkout } = readEpayco() ?? {};
  if (!checkout?.configure) throw new Error("No se pudo abrir ePayco.");
  checkout.configure({ sessionId: providerSessionId, type: "standard", test: test === true }).open();
}

function loadScript(address: string, parent: Element, data: Record<string, string> = {}): Promise<void> {
  const script = document.createElement("script");
  script.async = true;
  script.src = address;
  Object.assign(script.dataset, data);
  const load = new Promise<void>((resolve, reject) => {
    script.onload = () => resolve();
    script.onerror = () => reject(new Error("No se pudo cargar la pasarela de pago."));
  });
  load.catch(() => script.remove());
  parent.append(script);
  return load;
}

/** Bold gives no function to open its window, only a button: it is drawn out of sight and clicked. */
async function openBoldPaymentButton(checkout: BoldCheckout): Promise<void> {
  const container = document.createElement("div");
  container.style.cssText = "position:fixed;left:-10000px";
  document.body.append(container);
  try {
    await loadScript(boldScriptUrl, container, {
      boldButton: "dark-L",
      apiKey: checkout.apiKey,
      amount: String(checkout.amount),
      currency: checkout.currency || "COP",
      orderId: checkout.orderId,
      integritySignature: checkout.integritySignature,
      redirectionUrl: checkout.redirectionUrl ?? "",
      description: checkout.description || "Pedido Quorvi",
      expirationDate: String(checkout.expirationDate ?? ""),
    });
    const button = await waitForButton(container);
    button.click();
    setTimeout(() => container.remove(), BOLD_REMOVAL_MS);
  } catch (error) {
    container.remove();
    throw error;
  }
}

async function waitForButton(container: Element): Promise<HTMLElement> {
  for (const start = Date.now(); Date.now() - start < BOLD_LIMIT_MS; ) {
    const button = container.querySelector<HTMLElement>('button, a, [role="button"]');
    if (button) return button;
    await new Promise((resolve) => setTimeout(resolve, BOLD_CHECK_MS));
  }
  throw new Error("Bold no pudo abrir su boton de pago.");
}
