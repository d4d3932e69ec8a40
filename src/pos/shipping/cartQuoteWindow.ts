import { envios99Unreachable } from "../../core/backend/envios99Unreachable";
import { toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { deductFromCodChargeMode, includedInCodChargeMode } from "../../shipping/quotes/cashOnDelivery";
import { noOffices } from "../../shipping/quotes/officePickup";
import { getMostUsedCarrierKey, rankQuotesByPreferredCarrier } from "../../shipping/quotes/preferredCarrier";
import { buildEnvios99QuoteForm, type Envios99QuoteForm } from "../../shipping/quotes/quoteForm";
import { isIncludedShippingQuote } from "../../shipping/quotes/quoteOptions";
import { firstPositive } from "../../shipping/quotes/values";
import type { PosStores } from "../sale/posSaleState";
import { getPosTotals } from "../sale/posTotals";
import type { CartShippingQuoteState } from "./cartQuoteState";
import { getCartSignature } from "./cartSignature";
import { previewCart } from "./previewCart";
import { readInsurance } from "./rememberedChoices";
import {
  readStoredCartShippingQuote,
  removeStoredCartQuote,
  type StoredCartQuote,
  storeCartQuote,
} from "./storedCartQuote";

export function describeCart({ sale, shell }: PosStores): Pick<CartShippingQuoteState, "order" | "cartSignature"> {
  const state = sale.getState();
  const { cartTotal } = getPosTotals(state, shell.getState());
  return {
    order: previewCart(state, shell.getState()),
    cartSignature: getCartSignature(state.cart, cartTotal, state.paymentMethod),
  };
}

export function findUsualCarrier({ shell }: PosStores): string {
  const { data, settings } = shell.getState();
  return getMostUsedCarrierKey(data.orders, data.storeSales, settings.activeStoreId);
}

/** The window begins with what was done in it for the same cart, as far as that still holds. */
export function beginCartQuote(stores: PosStores): void {
  const { settings, actions } = stores.shell.getState();
  const { activeStoreId: storeId, shippingOrigin, isOnline } = settings;
  const cart = describeCart(stores);
  const { order } = cart;
  const fresh = buildEnvios99QuoteForm(order, shippingOrigin);
  const stored = readStoredCartShippingQuote(storeId, cart);
  const current = stored && !isOutdated(stored, fresh) ? stored : undefined;
  const result = current?.result ?? null;
  const preferredCarrierKey = findUsualCarrier(stores);

  const errorMessage = isOnline ? "" : envios99Unreachable;
  const cartQuote = {
    ...cart,
    preferredCarrierKey,
    errorMessage,
    form: continueForm(fresh, { stored, current, storeId }),
    result: result && { ...result, quotes: rankQuotesByPreferredCarrier(result.quotes, preferredCarrierKey) },
    quoteSnapshot: current?.quoteSnapshot ?? null,
    officePickupState: noOffices,
    isBusy: false,
    includingQuoteId: "",
  };
  // React's development mode takes each window away once and brings it back.
  stores.sale.setState({ cartQuote, dialog: "shipping-quote" });
  storeCartQuote(storeId, cartQuote);
  if (errorMessage) actions.showNotification(errorMessage, "error");
  if (stored?.hasExpired) actions.showNotification(EXPIRED_MESSAGE, "warning");
}

const EXPIRED_MESSAGE = "La cotización guardada venció. Cotiza nuevamente para obtener el valor vigente.";

/**
 * Whether the stored prices no longer hold: they were for other goods, or include an amount to collect that has to be
 * worked out again.
 */
function isOutdated({ form, result, quoteSnapshot }: StoredCartQuote, fresh: Envios99QuoteForm): boolean {
  if (!result && !quoteSnapshot) return false;
  const snapshot = toFields(quoteSnapshot);
  const bases = [form, snapshot, toFields(snapshot.quoteRequest)].map(({ baseDeclaredValue }) => baseDeclaredValue);
  const { request, quotes } = toFields(result);
  return (
    firstPositive(...bases) !== Number(fresh.baseDeclaredValue) ||
    [request, ...asArray(quotes)].some(isIncludedShippingQuote)
  );
}

interface EarlierWork {
  storeId: string;
  /** The stored quote for the same cart. */
  stored?: StoredCartQuote;
  /** The same quote, while its prices hold. */
  current?: StoredCartQuote;
}

function continueForm(fresh: Envios99QuoteForm, { storeId, stored, current }: EarlierWork): Envios99QuoteForm {
  const { baseDeclaredValue } = fresh;
  const form: Envios99QuoteForm = { ...fresh, ...stored?.form, baseDeclaredValue };
  const chosen = current?.quoteSnapshot;
  // The chosen offer was made for the value in its form.
  const least = fresh.valorDeclarado;
  const declared = chosen ? Math.max(Number(least), firstPositive(form.valorDeclarado)) : least;
  return {
    ...form,
    valorDeclarado: String(declared),
    shippingChargeMode: isIncludedShippingQuote(chosen) ? includedInCodChargeMode : deductFromCodChargeMode,
    ...(!current && readInsurance(storeId, form.aplicaContrapago)),
  };
}

/** Closes the quote. Somebody who does so without choosing an offer wants none, and the next quote begins anew. */
export function closeCartQuote({ sale, shell }: PosStores): void {
  if (sale.getState().cartQuote?.isBusy) return;
  removeStoredCartQuote(shell.getState().settings.activeStoreId);
  sale.setState({ dialog: null });
}

/** The window is gone. Where somebody left the whole screen, it waits for them to ask for it again. */
export function forgetCartQuote({ sale }: PosStores): void {
  sale.setState(({ dialog }) => ({ cartQuote: null, dialog: dialog === "shipping-quote" ? null : dialog }));
}
