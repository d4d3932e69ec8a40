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

/** A confirmed price with collection of the money. It is kept for buyers who look at other methods and come back. */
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

/** The notices about a restaurant's delivery that a guest can get while the page is closed. */
export interface OrderNotices {
  state: "idle" | "requesting" | "ready" | "subscribed" | "disabled" | "error";
  message: string;
  /** The address of this device for notices. */
  device: { token: string; deviceId: string } | null;
}

export const NO_NOTICES: OrderNotices = { state: "idle", message: "", device: null };

export interface CheckoutState {
  status: CheckoutStatus;
  deliveryMode: "pickup" | "shipping";
  /** True if the buyer chose the mode, and false if it was derived from their data. */
  isDeliveryModeChosen: boolean;
  /** The buyer from the page, with the code of their municipality once it is known. */
  customer: BuyerSnapshot | null;
  quote: CheckoutQuote | null;
  methods: CheckoutPaymentMethod[];
  methodId: string;
  /** The carrier's offer for the order with the chosen method. */
  shipping: ShippingSelection;
  /** The carrier's offer for an order that is paid in advance. */
  standardShipping: ShippingSelection;
  shippingOptions: CheckoutShippingOption[];
  cashOnDeliveryOption: CheckoutShippingOption | null;
  cashOnDeliveryMemo: CashOnDeliveryQuoteMemo | null;
  error: string;
  /** The step that failed. After "answer" it is unknown whether the order was placed. */
  failedStep: "quote" | "start" | "answer" | "status";
  notice: string;
  /** True when no carrier delivers there. The store may know another way. */
  offersWhatsApp: boolean;
  acceptsWhatsAppNotices: boolean;
  recipient: Recipient;
  session: CheckoutSessionView | null;
  /** The secret that proves whose order it is. Empty without one. */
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

/** The state of each new payment window, and of each new buyer. */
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

/** The properties from the page that concern the order. */
export type CheckoutPage = Omit<CatalogCheckoutSheetProps, "themeStyle" | "onClose">;

type CheckoutFunction =
  | ("quote" | "shippingOptions" | "start" | "status" | "cancel")
  | ("restaurantOrderSubscribeNotifications" | "restaurantOrderUnsubscribeNotifications");

export interface CheckoutServices {
  client: Pick<BuyersClient, CheckoutFunction>;
  /** Opens the gateway's page. */
  launch: (checkout: CatalogCheckout | undefined) => Promise<void>;
}

/**
 * One payment window, from its opening on. Its steps are functions that take this object, and read the page's present
 * state when they need it.
 */
export interface Checkout extends CheckoutServices {
  store: StoreApi<CheckoutState>;
  getPage: () => CheckoutPage;
  /**
   * Starts a new step, so that answers to earlier ones are ignored. The returned function says whether this step is
   * still the latest.
   */
  takeTurn: () => () => boolean;
  /** Takes the page's new state, and says whether the order or the buyer has changed. */
  update: (page: CheckoutPage) => "same" | "other-order" | "other-buyer";
  /** Starts again for the page's present buyer. */
  reset: () => void;
}

/** The properties of each view of the payment. */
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
      // An order that was placed empties the cart, while the buyer still reads how to pay. So the old content is kept.
      page = isPlaced(store.getState()) ? { ...next, ...pickOrder(before) } : next;
      if (!isSameValue(before.customer, page.customer)) return "other-buyer";
      return isSameValue(describeContent(before), describeContent(page)) ? "same" : "other-order";
    },
    reset: () => store.setState(begin(page)),
  };
}

type DeliveryMode = CheckoutState["deliveryMode"];

/** Lists the possible modes. A restaurant delivers only for a price that the guest has confirmed before. */
export function listDeliveryModes({ pickupEnabled, restaurantMode, restaurantDeliveryQuote }: CheckoutPage) {
  const isBrought = !restaurantMode || restaurantDeliveryQuote !== null || !pickupEnabled;
  return [pickupEnabled && "pickup", isBrought && "shipping"].filter((mode): mode is DeliveryMode => mode !== false);
}

function chooseFirstMode(page: CheckoutPage): DeliveryMode {
  const [only, ...others] = listDeliveryModes(page);
  if (only && others.length === 0) return only;
  return page.restaurantDeliveryQuote ? "shipping" : page.initialDeliveryMode;
}

/** Returns true when the cloud has the order, or is receiving it. */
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

/** Returns everything that the price and the ways to pay depend on. */
function describeContent(page: CheckoutPage) {
  const { items, restaurantDeliveryQuote, ...order } = pickOrder(page);
  const prices = items.map(({ price }) => price);
  return { ...order, prices, lines: buildCheckoutLines(items, page.catalogMode), ...restaurantDeliveryQuote };
}

export const isRestaurantDelivery = ({ restaurantDeliveryQuote }: CheckoutPage) => restaurantDeliveryQuote !== null;

/** Returns undefined while there is no buyer, or nothing to sell. */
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

/** Returns true when carriers deliver the order. They have a separate price for collecting the money. */
export const usesCarriers = ({ deliveryMode }: Pick<CheckoutState, "deliveryMode">, page: CheckoutPage) =>
  deliveryMode === "shipping" && !isRestaurantDelivery(page);

/**
 * Returns true when the amount is too small for a carrier to collect. A restaurant's own courier collects any amount.
 */
export const isTooCheapToCollect = (quote: CheckoutQuote | null, page: CheckoutPage) =>
  !isRestaurantDelivery(page) && isBelowCashOnDeliveryMinimum(quote);

type CheckoutView = "quote" | "quoting-cod" | "transfer" | "cash-on-delivery" | "payment";

export function getCheckoutView({ status, failedStep, transfer, cashOnDelivery }: CheckoutState): CheckoutView {
  if (status === "transfer" && transfer) return "transfer";
  if (status === "cash-on-delivery" && cashOnDelivery) return "cash-on-delivery";
  if (["result", "pending", "checking"].includes(status)) return "payment";
  // The buyer may already have paid, so they must not be asked to pay again.
  if (status === "error" && failedStep === "status") return "payment";
  return status === "quoting-cod" ? "quoting-cod" : "quote";
}

/**
 * Returns whether the order can be confirmed. That is also possible after a failed try, because its prices are still
 * known.
 */
export const canConfirm = ({ status, quote, failedStep }: CheckoutState) =>
  quote !== null && (status === "ready" || (status === "error" && (failedStep === "start" || failedStep === "answer")));
