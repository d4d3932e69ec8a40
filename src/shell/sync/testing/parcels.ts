import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { toFields } from "../../../core/rules/cloudValues";
import {
  confirmGuideRequest,
  prepareGuideFromPanel,
  requestGuideForOrder,
} from "../../../orders/shipping/guides/guideRequests";
import { generateMissingGuides } from "../../../orders/shipping/printing/generateMissingGuides";
import { listPendingGuides } from "../../../orders/shipping/printing/pendingGuides";
import {
  includeShippingInCollection,
  quoteOrderShipping,
  selectOrderShippingQuote,
} from "../../../orders/shipping/quotes/orderQuote";
import { changeOrderShippingField, openOrderShippingPanel } from "../../../orders/shipping/quotes/shippingPanelState";
import { createShippingDesk } from "../../../orders/shipping/shippingDesk";
import { loadTransactionForEdit } from "../../../pos/commit/corrections/transactionEditLoader";
import { createPosSaleStore, type PosSaleState } from "../../../pos/sale/posSaleState";
import { addQuotedShippingToCart } from "../../../pos/shipping/addQuotedShippingToCart";
import { quoteCartShipping, selectCartShippingQuote } from "../../../pos/shipping/cartQuote";
import { beginCartQuote } from "../../../pos/shipping/cartQuoteWindow";
import { onCloudRecordsReceived } from "../../actions/cloudRecords";
import { useCollections } from "../../state/collections";
import { type Charged, charge, openTill, ringUp, type Unit } from "./counter";

const shippingOrigin = {
  address: "Calle 45 # 13-20",
  city: "BOGOTA D.C.",
  code: "11001000",
  department: "BOGOTA D.C.",
};
const connected = { shippingOrigin, envios99Enabled: true, isEnvios99Connected: true };

const findOrder = (id: string) => useCollections.getState().orders.find((order) => order.id === id);

function openDesk(notices: string[]) {
  const { data, settings, actions } = openTill({ showNotification: (text) => notices.push(text) }).getState();
  return createShippingDesk({
    data: { ...data, customers: data.activeCustomers, autoShippingGuideRequest: null },
    settings: { ...settings, ...connected, shippingOwnerUid: getAccountDataOwner() },
    actions: { ...actions, onCloudRecordsReceived, onAutoShippingGuideRequestHandled() {}, findOrder },
  });
}

/**
 * Quotes an order's parcel on the page of orders, and has the guide made. Where the carrier collects money at the door, the
 * buyer pays its price too. Gives what the person hears.
 */
export async function sendByCarrier(orderId: string, carrierName: string, isPaidAtDoor: boolean): Promise<string> {
  const notices: string[] = [];
  const desk = openDesk(notices);
  const order = findOrder(orderId);
  if (!order) return "it isn't known here";
  const readPanel = () => desk.state.getState().panel;
  openOrderShippingPanel(desk, order);
  changeOrderShippingField(desk, "aplicaContrapago", isPaidAtDoor);
  await quoteOrderShipping(desk);
  const offers = (readPanel()?.result?.quotes ?? []).map(toFields);
  const quoteId = String(offers.find((offer) => offer.carrierName === carrierName)?.id);
  await (isPaidAtDoor ? includeShippingInCollection(desk, quoteId) : selectOrderShippingQuote(desk, quoteId));
  prepareGuideFromPanel(desk);
  await confirmGuideRequest(desk, "");
  return [...notices, readPanel()?.errorMessage, desk.state.getState().lastFailure?.message].filter(Boolean).join(" ");
}

/** Has the guide made of an order that was sold with a carrier's offer. Gives what the person hears. */
export async function askForGuide(orderId: string): Promise<string> {
  const notices: string[] = [];
  const desk = openDesk(notices);
  const order = findOrder(orderId);
  if (!order) return "it isn't known here";
  requestGuideForOrder(desk, order);
  await confirmGuideRequest(desk, "");
  return [...notices, desk.state.getState().lastFailure?.message].filter(Boolean).join(" ");
}

/** Has all guides made that are missing. Gives what the person hears of those that fail. */
export async function makeMissingGuides(): Promise<string> {
  const notices: string[] = [];
  const desk = openDesk(notices);
  const { failures } = await generateMissingGuides(desk, listPendingGuides(desk).awaiting, () => {});
  return failures.length > 0 ? JSON.stringify(failures) : "";
}

/** Rings up these units and charges them with a carrier's price, which the buyer pays too. */
export async function sellWithOffer(
  units: readonly Unit[],
  chosen: Partial<PosSaleState>,
  carrierName: string,
): Promise<Charged> {
  const sale = createPosSaleStore(chosen);
  const shell = openTill({});
  shell.setState(({ settings }) => ({ settings: { ...settings, ...connected } }));
  if (!ringUp(sale, units, useCollections.getState().inventory))
    return { sold: undefined, notice: "there is too little" };
  const stores = { sale, shell };
  beginCartQuote(stores);
  await quoteCartShipping(stores);
  const offers = (sale.getState().cartQuote?.result?.quotes ?? []).map(toFields);
  selectCartShippingQuote(stores, String(offers.find((offer) => offer.carrierName === carrierName)?.id));
  await addQuotedShippingToCart(stores);
  return charge(sale);
}

/** Changes how a sale of today is paid or sent, at the till. Gives what the person hears. */
export async function changeAtTill(saleId: string, change: Partial<PosSaleState>): Promise<string> {
  const notices: string[] = [];
  const record = useCollections.getState().sales.find(({ id }) => id === saleId);
  const sale = createPosSaleStore();
  const shell = openTill({ showNotification: (text) => notices.push(text) });
  if (record) loadTransactionForEdit({ sale, shell }, { ...record, transactionKind: "sale" });
  if (!sale.getState().editingLayaway) return notices.join(" ") || "it isn't known here";
  sale.setState(change);
  return (await charge(sale)).notice;
}
