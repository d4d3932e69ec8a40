import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { toFields } from "../../../core/rules/cloudValues";
import { confirmGuideRequest, prepareGuideFromPanel } from "../../../orders/shipping/guides/guideRequests";
import {
  includeShippingInCollection,
  quoteOrderShipping,
  selectOrderShippingQuote,
} from "../../../orders/shipping/quotes/orderQuote";
import { changeOrderShippingField, openOrderShippingPanel } from "../../../orders/shipping/quotes/shippingPanelState";
import { createShippingDesk } from "../../../orders/shipping/shippingDesk";
import { onCloudRecordsReceived } from "../../actions/cloudRecords";
import { useCollections } from "../../state/collections";
import { openTill } from "./counter";

const shippingOrigin = {
  address: "Calle 45 # 13-20",
  city: "BOGOTA D.C.",
  code: "11001000",
  department: "BOGOTA D.C.",
};

/**
 * Quotes an order's parcel on the page of orders, and has the guide made. Where the carrier collects money at the door, the
 * buyer pays its price too. Gives what the person hears.
 */
export async function sendByCarrier(orderId: string, carrierName: string, isPaidAtDoor: boolean): Promise<string> {
  const notices: string[] = [];
  const { data, settings, actions } = openTill({ showNotification: (text) => notices.push(text) }).getState();
  const findOrder = (id: string) => useCollections.getState().orders.find((order) => order.id === id);
  const desk = createShippingDesk({
    data: { ...data, customers: data.activeCustomers, autoShippingGuideRequest: null },
    settings: { ...settings, shippingOwnerUid: getAccountDataOwner(), shippingOrigin, isEnvios99Connected: true },
    actions: { ...actions, onCloudRecordsReceived, onAutoShippingGuideRequestHandled() {}, findOrder },
  });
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
