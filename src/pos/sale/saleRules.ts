import { CASH_ON_DELIVERY_METHOD, STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { parseMoneyInput } from "../../core/rules/money";
import { roundTo } from "../../core/rules/rounding";
import { isQuotedForOtherPlace, keepQuoteInCity } from "../../shipping/quotes/quotedDestination";
import { splitCampaignQuestions } from "../cart/cartOutcome";
import { keepOwnRefusals } from "../cart/refusedArticles";
import { shareCreditEvenly } from "../credit/creditSetup";
import { isSentAnew, noOrderLink } from "../inbox/loadedOrderLink";
import { followMenuPrices } from "../menu/menuOffer";
import { keepOfferedMethod } from "../payment/paymentMethods";
import { isEditingStoreCredit } from "./editedTransaction";
import { chooseServiceMode, isChargedNow } from "./posDerived";
import { emptyCreditDetails, type PosSaleState } from "./posSaleState";
import type { PosShell } from "./posShell";
import { getPosTotals, isShippingFree } from "./posTotals";
import { identifySale } from "./saleIdentity";

/** What a change means for other parts of the sale. A rule returns the fields that it changes. */
type SaleRule = (state: PosSaleState, previous: PosSaleState, shell: PosShell) => Partial<PosSaleState> | undefined;

/** The sale as it has to be after a change. Nothing is left to do when it stays the same. */
export function settleSale(state: PosSaleState, previous: PosSaleState, shell: PosShell): PosSaleState {
  const settled = { ...state };
  for (const rule of saleRules) Object.assign(settled, rule(settled, previous, shell));
  return settled;
}

const keepIdentity: SaleRule = (state, { cart }) => ({ identity: identifySale(state, cart) });

/** The next customer is asked again, and has nothing to do with what the last one brought. */
const beginAnew: SaleRule = ({ cart, prompt }, previous) => {
  if (cart.length > 0 || previous.cart.length === 0) return undefined;
  const { others } = splitCampaignQuestions(prompt);
  return { cartCampaignDecision: "", prompt: others, refusedArticles: [], isDraftRestored: false };
};

/** What was refused before a cart's first article may have been another customer's. */
const forgetWhoLeft: SaleRule = ({ cart, refusedArticles }, previous) =>
  cart.length > 0 && previous.cart.length === 0 ? { refusedArticles: keepOwnRefusals(refusedArticles) } : undefined;

/** Without its goods and its buyer this is another sale, which must not close the buyer's order. */
const forgetBuyersOrder: SaleRule = ({ cart, selectedCustomer, loadedCatalogOrder }) =>
  loadedCatalogOrder && cart.length === 0 && !selectedCustomer?.isCatalogOrderCustomerDraft ? noOrderLink : undefined;

/** A cart whose buyer has sent the order anew stays, and is that order no longer. */
const forgetOlderOrder: SaleRule = (state, _previous, { data }) =>
  !state.isProcessing && isSentAnew(state, data.catalogOrders) ? { ...noOrderLink, cartAsLoaded: null } : undefined;

const shipCashOnDelivery: SaleRule = ({ paymentMethod, shippingAmount }, previous, { settings }) => {
  // In a restaurant, the guest's order says whether it is delivered.
  if (settings.restaurantMode || paymentMethod === previous.paymentMethod) return undefined;
  if (paymentMethod === CASH_ON_DELIVERY_METHOD) return { hasShipping: true };
  const staysShipped = previous.paymentMethod !== CASH_ON_DELIVERY_METHOD || parseMoneyInput(shippingAmount) > 0;
  return staysShipped ? undefined : { hasShipping: false, shippingAmount: "", shippingQuoteSnapshot: null };
};

/** The advance is in an account by the time at which a quote has the rest collected at the door. */
const keepDownPaymentMethod: SaleRule = ({ paymentMethod, downPaymentOrderDraft }) => {
  if (!downPaymentOrderDraft) return { downPaymentMethod: "" };
  return paymentMethod === CASH_ON_DELIVERY_METHOD ? undefined : { downPaymentMethod: paymentMethod };
};

/**
 * Drops a quote for another city. Somebody who still sends the sale types a price, or asks the carriers again. A changed order
 * keeps its quote.
 */
const forgetOtherPlacesQuote: SaleRule = ({ shippingQuoteSnapshot: quote, selectedCustomer, editingLayaway }) => {
  if (!quote || editingLayaway || !isQuotedForOtherPlace(quote, selectedCustomer)) return undefined;
  const kept = keepQuoteInCity(quote, selectedCustomer);
  return { shippingQuoteSnapshot: kept, ...(!kept && { shippingAmount: "" }) };
};

/** Serves at the counter what is charged at once. With the next sale, the restaurant returns to its former way. */
const serveAtCounter: SaleRule = (state, previous, { settings }) => {
  if (!settings.restaurantMode) return undefined;
  const [isCharged, wasCharged] = [isChargedNow(state), isChargedNow(previous)];
  const modeBeforeCharge = isCharged && !wasCharged ? state.serviceMode : state.modeBeforeCharge;
  const wanted = isCharged ? "counter" : wasCharged ? modeBeforeCharge : state.serviceMode;
  return { serviceMode: chooseServiceMode(settings, wanted), modeBeforeCharge };
};

/** A table has its own prices, and so has the happy hour. What was sent already, or agreed on, keeps its own. */
const chargeMenuPrices: SaleRule = (state, _previous, { settings, data }) => {
  const { cart, serviceMode, isProcessing, identity, sentTicket } = state;
  const isFixed = isChargedNow(state) || isProcessing || identity?.isUnanswered || sentTicket;
  if (!settings.menu || isFixed) return undefined;
  return { cart: followMenuPrices(cart, { menu: settings.menu, serviceMode, inventory: data.activeInventory }) };
};

/** A restaurant sends only what its guests ordered from home, gives no credit, and takes the payments that it chose. */
const keepToRestaurant: SaleRule = (state, _previous, { settings }) => {
  const { paymentMethod, paymentBreakdown, dialog, loadedCatalogOrder } = state;
  const { restaurantMode, restaurantPaymentMethods: accepted, restaurantDiscountsEnabled } = settings;
  if (!restaurantMode) return undefined;
  const acceptedParts = paymentBreakdown.filter(({ method }) => accepted.includes(method));
  return {
    paymentMethod: keepOfferedMethod(paymentMethod, settings),
    paymentBreakdown: acceptedParts.length < paymentBreakdown.length ? acceptedParts : paymentBreakdown,
    ...(!loadedCatalogOrder && { hasShipping: false, shippingAmount: "", shippingQuoteSnapshot: null }),
    cartFreeShippingEnabled: false,
    isCreditApplied: false,
    fiadoDetails: emptyCreditDetails,
    downPaymentOrderDraft: "",
    dialog: dialog === "credit" || dialog === "down-payment" ? null : dialog,
    ...(!restaurantDiscountsEnabled && { discountPercent: 0, extraProfitAmount: 0 }),
  };
};

/** Earlier versions kept the percentage of free shipping with four decimals. */
const SAME_PERCENT = 0.0001;

/**
 * Free shipping takes its price off the products. When it ends, the discount from before it returns. A sale that somebody
 * opens to change it keeps what was agreed on besides.
 */
const giveShippingBack: SaleRule = (state, previous, shell) => {
  const { cart, discountPercent, editingLayaway, freeShippingDiscount: given } = state;
  if (!given && !isShippingFree(state, shell.settings)) return undefined;
  const isPercent = (percent: number) => Math.abs(discountPercent - percent) <= SAME_PERCENT;
  const { freeShippingApplies, freeShippingPercent: percent, shippingTotal } = getPosTotals(state, shell);
  const isOpened = editingLayaway !== null && editingLayaway !== previous.editingLayaway;
  const countedPercent = given?.percent ?? (isOpened ? percent : discountPercent);
  const isMoreAgreed = editingLayaway !== null && !isPercent(countedPercent) && discountPercent > countedPercent;
  const agreedPercent = isMoreAgreed ? roundTo(discountPercent - countedPercent, 8) : 0;
  if (!freeShippingApplies) {
    if (!given) return undefined;
    const formerPercent = isPercent(given.percent) ? given.replacedPercent : discountPercent;
    return { freeShippingDiscount: null, discountPercent: agreedPercent || formerPercent };
  }
  if (given?.cart === cart && given.shippingTotal === shippingTotal) return undefined;
  // A sold cart, or one that an earlier version has kept, has the discount already. What it replaced isn't known.
  const replacedPercent = given?.replacedPercent ?? (agreedPercent || (isPercent(percent) ? 0 : discountPercent));
  return {
    freeShippingDiscount: { percent, replacedPercent, cart, shippingTotal },
    discountPercent: Math.min(100, roundTo(percent + agreedPercent, 8)),
  };
};

/** Adapts the instalments to the sale's total. */
const shareCredit: SaleRule = (state, previous, shell) => {
  // The agreed terms of a stored credit stay, whatever is changed about its goods.
  if (state.paymentMethod !== STORE_CREDIT_METHOD || isEditingStoreCredit(state)) return undefined;
  const totals = getPosTotals(state, shell);
  const isSame =
    previous.paymentMethod === state.paymentMethod && getPosTotals(previous, shell).cartTotal === totals.cartTotal;
  return isSame ? undefined : { fiadoDetails: shareCreditEvenly(state, totals) };
};

/** Clears the received cash when the sale isn't paid in cash any more. */
const forgetReceivedCash: SaleRule = (state, previous, shell) => {
  if (!state.cashReceived || getPosTotals(state, shell).cashDue > 0) return undefined;
  return getPosTotals(previous, shell).cashDue > 0 ? { cashReceived: "" } : undefined;
};

const saleRules: SaleRule[] = [
  keepIdentity,
  beginAnew,
  forgetWhoLeft,
  forgetBuyersOrder,
  forgetOlderOrder,
  shipCashOnDelivery,
  keepDownPaymentMethod,
  forgetOtherPlacesQuote,
  serveAtCounter,
  chargeMenuPrices,
  keepToRestaurant,
  giveShippingBack,
  shareCredit,
  forgetReceivedCash,
];
