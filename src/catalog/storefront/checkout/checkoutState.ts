import { createStore, type StoreApi } from "zustand/vanilla";
import type { BuyersClient } from "../../../core/backend/buyersClient";
import type { CatalogCheckout } from "../../../core/backend/checkoutLaunchers";
import { isSameValue } from "../../../core/rules/fingerprint";
import { buildCheckoutLines } from "./checkoutLines";
import type {
  BuyerSnapshot,
  CashOnDeliveryResult,
  CheckoutPaymentMethod,
  CheckoutQuote,
  CheckoutSessionView,
  CheckoutShippingOption,
  TransferInstructions,
} from "./checkoutRecords";
import type { CatalogCheckoutSheetProps } from "./checkoutSheetProps";
import { type Recipient, readKeptRecipient } from "./keptRecipient";
import { isBelowCashOnDeliveryMinimum } from "./paymentMethods";
import { buildCatalogShippingQuoteKey } from "./quoteCache";
import type { QuotedOrder } from "./quoteOrder";
import { NO_SHIPPING, type ShippingSelection } from "./shippingQuote";

/*
 * idle ──▶ quoting ──▶ ready ──▶ starting ──┬─▶ transfer            the buyer has the account's data
 *             ▲          │ ▲                ├─▶ cash-on-delivery
 *             │          ▼ │                └─▶ pending ◀──▶ checking ──▶ result
 *             │      quoting-cod                    at the gateway, and back from it
 *             └── error ◀── each of these
 */
type CheckoutStatus =
  | ("idle" | "quoting" | "ready" | "quoting-cod" | "error" | "starting")
  | ("transfer" | "cash-on-delivery" | "pending" | "checking" | "result");

/** A confirmed price with collection, for who chooses it, looks at the others and comes back. */
export interface CashOnDeliveryQuoteMemo {
  cacheKey: string;
  quote: CheckoutQuote;
  methods: CheckoutPaymentMethod[];
  methodId: string;
  option: CheckoutShippingOption;
  customer: BuyerSnapshot;
  shipping: ShippingSelection;
  standardShipping: ShippingSelection;
}

/** What a restaurant's guest hears of their delivery while the page is closed, if they want to. */
export interface OrderNotices {
  state: "idle" | "requesting" | "ready" | "subscribed" | "disabled" | "error";
  message: string;
  /** Where this device is reached. */
  device: { token: string; deviceId: string } | null;
}

export const NO_NOTICES: OrderNotices = { state: "idle", message: "", device: null };

export interface CheckoutState {
  status: CheckoutStatus;
  deliveryMode: "pickup" | "shipping";
  /** By the buyer, and not by what they have told of themselves. */
  isDeliveryModeChosen: boolean;
  /** As the page has them, with the code of their municipality once it is known. */
  customer: BuyerSnapshot | null;
  quote: CheckoutQuote | null;
  methods: CheckoutPaymentMethod[];
  methodId: string;
  /** What the order would be sent with now. */
  shipping: ShippingSelection;
  /** What it would be sent with if paid before. */
  standardShipping: ShippingSelection;
  shippingOptions: CheckoutShippingOption[];
  cashOnDeliveryOption: CheckoutShippingOption | null;
  cashOnDeliveryMemo: CashOnDeliveryQuoteMemo | null;
  error: string;
  /** "answer": the order was sent, and nobody knows whether it stands. */
  failedStep: "quote" | "start" | "answer" | "status";
  notice: string;
  /** No carrier goes there: the store may know a way. */
  offersWhatsApp: boolean;
  acceptsWhatsAppNotices: boolean;
  recipient: Recipient;
  session: CheckoutSessionView | null;
  /** Proves that the order is the buyer's. Empty without one. */
  accessToken: string;
  orderNotices: OrderNotices;
  transfer: TransferInstructions | null;
  cashOnDelivery: CashOnDeliveryResult | null;
}

export const NO_QUOTE = {
  quote: null,
  methods: [],
  methodId: "",
  cashOnDeliveryOption: null,
  error: "",
  offersWhatsApp: false,
} satisfies Partial<CheckoutState>;

const NO_CARRIERS = { shipping: NO_SHIPPING, standardShipping: NO_SHIPPING, shippingOptions: [] };

/** Each opening starts so, and each buyer. */
const NEW_CHECKOUT = {
  ...NO_QUOTE,
  ...NO_CARRIERS,
  cashOnDeliveryMemo: null,
  failedStep: "quote",
  notice: "",
  acceptsWhatsAppNotices: false,
  orderNotices: NO_NOTICES,
  session: null,
  accessToken: "",
  transfer: null,
  cashOnDelivery: null,
} satisfies Partial<CheckoutState>;

const begin = (page: CheckoutPage) => ({
  ...NEW_CHECKOUT,
  status: "idle" as const,
  customer: page.customer,
  recipient: readKeptRecipient(page),
});

export const startQuoting = (base?: ShippingSelection): Partial<CheckoutState> => ({
  status: "quoting",
  failedStep: "quote",
  ...NO_QUOTE,
  ...(!base && NO_CARRIERS),
});

/** What the page knows of the order. */
export type CheckoutPage = Omit<CatalogCheckoutSheetProps, "themeStyle" | "onClose">;

type CheckoutFunction =
  | ("quote" | "shippingOptions" | "start" | "status" | "cancel")
  | ("restaurantOrderSubscribeNotifications" | "restaurantOrderUnsubscribeNotifications");

export interface CheckoutServices {
  client: Pick<BuyersClient, CheckoutFunction>;
  /** Hands the buyer to the gateway's page. */
  launch: (checkout: CatalogCheckout | undefined) => Promise<void>;
}

/** One opening of the payment. Its steps are functions that take it; they read what is around it when they need it. */
export interface Checkout extends CheckoutServices {
  store: StoreApi<CheckoutState>;
  getPage: () => CheckoutPage;
  /** Whatever was asked before is no longer wanted. The answer tells whether this step still is. */
  takeTurn: () => () => boolean;
  /** Whether the buyer's order is another one now. */
  update: (page: CheckoutPage) => "same" | "other-order" | "other-buyer";
  /** Begins anew, for the buyer that the page has now. */
  reset: () => void;
}

/** What each of its views gets. */
export interface CheckoutViewProps {
  checkout: Checkout;
  page: CheckoutPage;
  onClose: () => void;
}

export function createCheckout(firstPage: CheckoutPage, services: CheckoutServices): Checkout {
  let page = firstPage;
  let turn = 0;
  const createState = (): CheckoutState => ({
    ...begin(page),
    deliveryMode: chooseFirstMode(page),
    isDeliveryModeChosen: false,
  });
  const store = createStore<CheckoutState>(createState);
  return {
    ...services,
    store,
    getPage: () => page,
    takeTurn() {
      const own = ++turn;
      return () => own === turn;
    },
    update(next) {
      const before = page;
      // The cart is empty once the order stands, and the buyer still looks at how to pay it.
      page = isPlaced(store.getState()) ? { ...next, ...pickOrder(before) } : next;
      if (!isSameValue(before.customer, page.customer)) return "other-buyer";
      return isSameValue(describeContent(before), describeContent(page)) ? "same" : "other-order";
    },
    reset: () => store.setState(begin(page)),
  };
}

type DeliveryMode = CheckoutState["deliveryMode"];

/** A restaurant brings an order for a price that its guest has confirmed before, and no other one. */
export function listDeliveryModes({ pickupEnabled, restaurantMode, restaurantDeliveryQuote }: CheckoutPage) {
  const isBrought = !restaurantMode || restaurantDeliveryQuote !== null || !pickupEnabled;
  return [pickupEnabled && "pickup", isBrought && "shipping"].filter((mode): mode is DeliveryMode => mode !== false);
}

function chooseFirstMode(page: CheckoutPage): DeliveryMode {
  const [only, ...others] = listDeliveryModes(page);
  if (only && others.length === 0) return only;
  return page.restaurantDeliveryQuote ? "shipping" : page.initialDeliveryMode;
}

/** The cloud has the order, or is being told of it. */
const isPlaced = ({ status, session, transfer, cashOnDelivery }: CheckoutState) =>
  status === "starting" || Boolean(session ?? transfer ?? cashOnDelivery);

function pickOrder(page: CheckoutPage) {
  const { catalogId, items, catalogMode, customer, restaurantDeliveryQuote } = page;
  const { promotionCode, promotionCampaignId, promotionSignature, whatsappOrderEnabled } = page;
  return {
    catalogId,
    items,
    catalogMode,
    customer,
    restaurantDeliveryQuote,
    promotionCode,
    promotionCampaignId,
    promotionSignature,
    whatsappOrderEnabled,
  };
}

/** Of all this the price and the ways to pay depend. */
function describeContent(page: CheckoutPage) {
  const { items, restaurantDeliveryQuote, ...order } = pickOrder(page);
  const prices = items.map(({ price }) => price);
  return { ...order, prices, lines: buildCheckoutLines(items, page.catalogMode), ...restaurantDeliveryQuote };
}

export const isRestaurantDelivery = ({ restaurantDeliveryQuote }: CheckoutPage) => restaurantDeliveryQuote !== null;

/** Undefined while the page has no buyer, or nothing to sell. */
export function describeOrder({ client, store, getPage }: Checkout): QuotedOrder | undefined {
  const page = getPage();
  const { customer, deliveryMode } = store.getState();
  const { catalogId, promotionCode, promotionCampaignId, restaurantDeliveryQuote } = page;
  const items = buildCheckoutLines(page.items, page.catalogMode);
  if (!catalogId || items.length === 0 || !customer) return undefined;
  return {
    client,
    customer,
    deliveryMode,
    cart: { catalogId, items, promotionCode, promotionCampaignId },
    restaurantDeliveryQuoteId: restaurantDeliveryQuote?.quoteId.trim() ?? "",
    cacheKey: buildCatalogShippingQuoteKey(page, page.customer),
  };
}

export const findChosenMethod = ({ methods, methodId }: Pick<CheckoutState, "methods" | "methodId">) =>
  methods.find(({ id }) => id !== "" && id === methodId);

/** A store's carriers bring it, and have a price of their own for collecting the money. */
export const usesCarriers = ({ deliveryMode }: Pick<CheckoutState, "deliveryMode">, page: CheckoutPage) =>
  deliveryMode === "shipping" && !isRestaurantDelivery(page);

/** A restaurant's own courier collects small amounts too. */
export const isTooCheapToCollect = (quote: CheckoutQuote | null, page: CheckoutPage) =>
  !isRestaurantDelivery(page) && isBelowCashOnDeliveryMinimum(quote);

type CheckoutView = "quote" | "quoting-cod" | "transfer" | "cash-on-delivery" | "payment";

export function getCheckoutView({ status, failedStep, transfer, cashOnDelivery }: CheckoutState): CheckoutView {
  if (status === "transfer" && transfer) return "transfer";
  if (status === "cash-on-delivery" && cashOnDelivery) return "cash-on-delivery";
  if (["result", "pending", "checking"].includes(status)) return "payment";
  // Whoever may have paid isn't asked to pay.
  if (status === "error" && failedStep === "status") return "payment";
  return status === "quoting-cod" ? "quoting-cod" : "quote";
}

/** Also after an order that wasn't taken: its prices are still known. */
export const canConfirm = ({ status, quote, failedStep }: CheckoutState) =>
  quote !== null && (status === "ready" || (status === "error" && (failedStep === "start" || failedStep === "answer")));
