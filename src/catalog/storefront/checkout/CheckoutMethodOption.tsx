/*
 * Draws one payment method as a row that can be chosen, and words its name and its explanation.
 * The row keeps no state: its parent tells it whether it is chosen and what a click does. Both
 * texts sort the methods in the same order, and what is neither a transfer nor cash on delivery
 * counts as a gateway. Only the chosen row shows its total, and the brands too if it is a gateway.
 */
import { formatMoney } from "../../../core/rules/money";
import type { CheckoutPaymentMethod } from "./checkoutRecords";
import type { CheckoutPage } from "./checkoutState";
import { describeCashOnDelivery } from "./checkoutTexts";
import { GatewayBrandStrip } from "./GatewayBrandStrip";
import { checkoutProviderLabels, isCashOnDelivery, isKeyTransfer, isTransfer } from "./paymentMethods";

interface CheckoutMethodOptionProps {
  method: CheckoutPaymentMethod;
  page: CheckoutPage;
  isChosen: boolean;
  onChoose: () => void;
}

export function CheckoutMethodOption({ method, page, isChosen, onChoose }: CheckoutMethodOptionProps) {
  const isGateway = !isTransfer(method) && !isCashOnDelivery(method);
  return (
    // biome-ignore lint/a11y/useSemanticElements: the arrow keys mustn't ask a carrier for a price at each step
    <button
      type="button"
      role="radio"
      aria-checked={isChosen}
      onClick={onChoose}
      className={`flex min-h-14 items-center gap-3 rounded-card border px-3 py-2.5 text-left ${isChosen ? "border-ink" : "border-line hover:border-muted"}`}
    >
      <span
        aria-hidden
        className={`grid size-5 shrink-0 place-items-center rounded-full border ${isChosen ? "border-ink" : "border-muted"}`}
      >
        {isChosen && <span className="size-2.5 rounded-full bg-ink" />}
      </span>
      <span className="min-w-0 flex-1">
        <span className="block font-semibold">{describeMethod(method, page)}</span>
        <span className="block text-muted text-small">{describeWay(method)}</span>
        {isChosen && isGateway && <GatewayBrandStrip />}
      </span>
      <span className={isChosen ? "whitespace-nowrap font-semibold tabular-nums" : "text-muted text-small"}>
        {isChosen ? formatMoney(method.total) : "Elegir"}
      </span>
    </button>
  );
}

export function describeMethod(method: CheckoutPaymentMethod, page: CheckoutPage): string {
  // This test comes before the one for transfers in general, so a method that passes both is named
  // after its key and not after its bank.
  if (isKeyTransfer(method)) return "Llave Bre-B";
  if (isTransfer(method)) return method.bank || "Cuenta bancaria";
  if (isCashOnDelivery(method)) return describeCashOnDelivery(page).label;
  // A provider without an entry in the labels is shown under the label that came with the method.
  return checkoutProviderLabels[method.provider] ?? method.label;
}

function describeWay(method: CheckoutPaymentMethod): string {
  const { bank, transferKeyMasked, accountType, numberMasked } = method;
  // Empty parts are dropped before joining, so a key without a bank stands alone, with no dash
  // before it.
  if (isKeyTransfer(method)) return [bank, transferKeyMasked].filter(Boolean).join(" - ");
  // Any account type but "current", even an absent one, reads as savings. Without a number, join
  // leaves a space at the end, which trim removes.
  if (isTransfer(method)) return [accountType === "current" ? "Corriente" : "Ahorros", numberMasked].join(" ").trim();
  return isCashOnDelivery(method) ? "Paga cuando recibas tu pedido" : "Pago seguro en la pasarela";
}
