import { formatMoney } from "../../../core/rules/money";
import { envios99MinimumDeclaredValue } from "../../../shipping/quotes/declaredValue";
import type { CheckoutPaymentMethod, CheckoutProvider, CheckoutQuote } from "./checkoutRecords";

export const checkoutProviderLabels: Readonly<Record<CheckoutProvider, string>> = {
  mercadopago: "Mercado Pago",
  wompi: "Wompi",
  epayco: "ePayco",
  bold: "Bold",
  transfer: "Transferencia bancaria",
  cashondelivery: "Contra entrega",
};

export const isCashOnDelivery = (method: Pick<CheckoutPaymentMethod, "provider"> | undefined) =>
  method?.provider === "cashondelivery";

export const isTransfer = ({ provider }: Pick<CheckoutPaymentMethod, "provider">) => provider === "transfer";

export const isKeyTransfer = ({ provider, transferMethod }: CheckoutPaymentMethod) =>
  provider === "transfer" && transferMethod === "breb";

/** The kinds of methods in the order of preference: the cheapest for the buyer and the store come first. */
const GROUPS: ((method: CheckoutPaymentMethod) => boolean | undefined)[] = [
  isKeyTransfer,
  isTransfer,
  (method) => !isTransfer(method) && !isCashOnDelivery(method),
  (method) => isCashOnDelivery(method) && method.finalShippingQuote,
];

/** Returns the id of the preselected method. Empty if the buyer has to choose. */
export function chooseCheckoutPaymentMethod(methods: readonly CheckoutPaymentMethod[], preferredId = ""): string {
  const offered = methods.filter(({ id }) => id);
  const preferred = offered.find(({ id }) => id === preferredId);
  if (preferred && (!isCashOnDelivery(preferred) || preferred.finalShippingQuote)) return preferred.id;
  const group = GROUPS.map((belongs) => offered.filter(belongs)).find(({ length }) => length > 0) ?? [];
  return (group.find(({ isDefault }) => isDefault) ?? group[0])?.id ?? "";
}

type QuotedGoods = Pick<CheckoutQuote, "subtotal" | "cashOnDeliveryPolicy">;

/**
 * Returns the smallest amount to collect. Carriers have their own minimum, which applies when the store has set none.
 */
const getCashOnDeliveryMinimum = ({ cashOnDeliveryPolicy }: QuotedGoods) =>
  Math.max(0, Math.round(cashOnDeliveryPolicy?.minimumSubtotal ?? 0)) || envios99MinimumDeclaredValue;

export const isBelowCashOnDeliveryMinimum = (quote: QuotedGoods | null) =>
  quote !== null && Math.max(0, quote.subtotal) < getCashOnDeliveryMinimum(quote);

export function describeCashOnDeliveryMinimum(quote: QuotedGoods): string {
  const [minimum, subtotal] = [getCashOnDeliveryMinimum(quote), Math.max(0, quote.subtotal)].map((amount) =>
    formatMoney(amount),
  );
  return `El valor mínimo para pedidos contra entrega actualmente es de ${minimum}. Tu pedido tiene ${subtotal}, por lo cual no puede pagarse contra entrega. Elige otro método de pago.`;
}
