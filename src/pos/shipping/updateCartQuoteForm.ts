import { CASH_ON_DELIVERY_METHOD } from "../../core/rules/methodNames";
import { deductFromCodChargeMode, includedInCodChargeMode } from "../../shipping/quotes/cashOnDelivery";
import { noOffices } from "../../shipping/quotes/officePickup";
import {
  type Envios99QuoteForm,
  getNoticeAfterChange,
  isQuoteInvalidatingField,
} from "../../shipping/quotes/quoteForm";
import { keepsPaymentMethod } from "../sale/editedTransaction";
import type { PosStores } from "../sale/posSaleState";
import { declareGoods, isShippingIncluded, leaveShippingOut, noPrices } from "./cartQuoteRules";
import type { CartShippingQuoteState } from "./cartQuoteState";
import { changeCartQuote, getIdleCartQuote } from "./cartQuoteTasks";
import { describeCart } from "./cartQuoteWindow";
import { readInsurance, rememberInsuranceType } from "./rememberedChoices";

const MEASURES: readonly string[] = ["peso", "largo", "ancho", "alto"];

/** Changes a field of the parcel. Earlier quotes for it no longer hold. */
export function updateCartQuoteForm<Field extends keyof Envios99QuoteForm>(
  stores: PosStores,
  field: Field,
  value: Envios99QuoteForm[Field],
): void {
  const quote = getIdleCartQuote(stores);
  if (!quote || quote.form[field] === value) return;
  const isCollectionChanged = field === "aplicaContrapago";
  if (isCollectionChanged && keepsPaymentMethod(stores.sale.getState())) {
    stores.shell.getState().actions.showNotification(KEPT_METHOD_MESSAGE, "error");
    return;
  }
  const endsCollection = isCollectionChanged && !value;
  const changesMode = field === "shippingChargeMode";
  const leavesOut = endsCollection || (changesMode && value === deductFromCodChargeMode && isShippingIncluded(quote));
  const hasPrices = Boolean(quote.result || quote.quoteSnapshot);
  const keepsPrices = changesMode && (leavesOut || (value === includedInCodChargeMode && quote.result !== null));
  const isOutdated = hasPrices && isQuoteInvalidatingField(field) && !keepsPrices;

  const changed = {
    ...quote,
    form: {
      ...quote.form,
      [field]: value,
      ...chooseInsurance(stores, field, value),
      ...(MEASURES.includes(field) && { packageEstimate: null }),
      ...(isOutdated && { officePickup: null }),
      // An advance was paid to the store: the goods are insured with it, and collected without.
      ...(isCollectionChanged &&
        quote.form.valorDeclarado === declareGoods(quote.order, !value) && {
          valorDeclarado: declareGoods(quote.order, Boolean(value)),
        }),
    },
  };
  changeCartQuote(stores, quote, {
    ...(isCollectionChanged && payOnDelivery(stores, Boolean(value))),
    form: changed.form,
    ...(leavesOut && leaveShippingOut(changed)),
    ...(changesMode && { quoteSnapshot: null, officePickupState: noOffices }),
    ...(isOutdated && noPrices),
    errorMessage: getNoticeAfterChange(quote.errorMessage, isOutdated),
  });
}

const KEPT_METHOD_MESSAGE =
  "El pedido que editas conserva su método de pago, y de él depende si la transportadora cobra al entregar.";

/**
 * Sets the insurance, which exists only for collected money, in two kinds. The one that was chosen last is offered
 * first.
 */
function chooseInsurance({ shell }: PosStores, field: string, value: unknown): Partial<Envios99QuoteForm> {
  const { activeStoreId } = shell.getState().settings;
  if (field === "aplicaContrapago") return readInsurance(activeStoreId, Boolean(value));
  if (!value || (field !== "seguro99" && field !== "seguro99plus")) return {};
  rememberInsuranceType(activeStoreId, field);
  return { seguro99: field === "seguro99", seguro99plus: field === "seguro99plus" };
}

/**
 * Sets who collects the money, which also changes how the cart is paid. Returns the cart as the carriers then see it.
 */
function payOnDelivery(
  stores: PosStores,
  isCollected: boolean,
): Partial<Pick<CartShippingQuoteState, "order" | "cartSignature">> {
  const { paymentMethod, methodBeforeCollection, downPaymentMethod } = stores.sale.getState();
  if (isCollected === (paymentMethod === CASH_ON_DELIVERY_METHOD)) return {};
  // An advance that was entered meanwhile stays in its account.
  const methodAfterCollection = downPaymentMethod || methodBeforeCollection || "Efectivo";
  stores.sale.setState(
    isCollected
      ? { paymentMethod: CASH_ON_DELIVERY_METHOD, methodBeforeCollection: paymentMethod }
      : { paymentMethod: methodAfterCollection, methodBeforeCollection: "" },
  );
  return describeCart(stores);
}
