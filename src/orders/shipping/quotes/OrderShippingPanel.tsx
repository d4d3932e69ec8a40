/*
 * Connects the shipping panel of one order to the desk: values flow down from the desk's panel
 * state, and each handler hands the user's action to a function that works on the desk. Those
 * functions change the state, which comes back as a new panel prop. While the panel is open it
 * also follows the order as it changes in the shop's list.
 */
import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { toFields } from "../../../core/rules/cloudValues";
import { ShippingPanel } from "../../../shipping/panel/ShippingPanel";
import { getMostUsedCarrierKey } from "../../../shipping/quotes/preferredCarrier";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { prepareGuideFromPanel } from "../guides/guideRequests";
import { markPanelGuideExternal } from "../guides/markGuideExternal";
import type { OrderShippingPanelState, ShippingDesk } from "../shippingDesk";
import { openGuidePrintPrompt } from "../shippingViews";
import { listOrderPickupOffices, selectOrderPickupOffice } from "./orderOfficePickup";
import {
  includeShippingInCollection,
  quoteOrderShipping,
  saveOrderShippingQuote,
  selectOrderShippingQuote,
} from "./orderQuote";
import {
  changeOrderShippingField,
  clearOrderShippingQuote,
  closeOrderShippingPanel,
  followListedOrder,
} from "./shippingPanelState";

interface OrderShippingPanelProps {
  /**
   * Most handlers pass on only the desk, so the panel given here has to be the one that is open in
   * that same desk.
   */
  desk: ShippingDesk;
  panel: OrderShippingPanelState;
}

/** Where an order's parcel is quoted, and its guide asked for. */
export default function OrderShippingPanel({ desk, panel }: OrderShippingPanelProps) {
  const isBusy = useStore(desk.state, ({ isPanelBusy }) => isPanelBusy);
  const { order, includeShippingCharge, isGuideLocked } = panel;
  // Gives undefined when the list doesn't hold the order. The panel then keeps the order it was
  // opened with.
  const listed = useStore(desk.shell, ({ data }) => data.orders.find(({ id }) => id === order.id));
  // Runs on opening and whenever the list holds a new object for this order, so changes made
  // elsewhere reach the open panel.
  useEffect(() => {
    if (listed) followListedOrder(desk, listed);
  }, [desk, listed]);
  // Worked out once, when the panel opens, from the orders and sales of that moment. It reads the
  // state without subscribing, so a sale that comes in later neither repeats the count nor changes
  // the preferred carrier under the user's hands.
  const [preferredCarrierKey] = useState(() => {
    const { data, settings } = desk.shell.getState();
    return getMostUsedCarrierKey(data.orders, data.allSales, settings.activeStoreId);
  });
  // The modal gets no onClose while a request is running. The pending charge is passed only if it
  // is to be included: a shipping amount of 12000 arrives as 12000, otherwise as undefined, which
  // differs from a charge of 0.
  return (
    <QuorviModal
      isOpen
      onClose={isBusy ? undefined : () => closeOrderShippingPanel(desk)}
      title="Gestionar envío 99Envios"
      maxWidth="sm:max-w-3xl"
      mobileFull
      backLayerId="orders:shipping"
      backLayerLabel="Gestionar envio"
      backLayerPriority={940}
    >
      <ShippingPanel
        order={order}
        locked={false}
        form={panel.form}
        result={panel.result}
        quoteSnapshot={panel.quoteSnapshot}
        guideSnapshot={panel.guideSnapshot}
        errorMessage={panel.errorMessage}
        busy={isBusy}
        pendingShippingCharge={includeShippingCharge ? Number(toFields(order.shipping).amount) : undefined}
        preferredCarrierKey={preferredCarrierKey}
        readOnlyGuide={isGuideLocked}
        officePickupState={panel.officePickupState}
        onChange={(field, value) => changeOrderShippingField(desk, field, value)}
        onQuote={() => void quoteOrderShipping(desk)}
        onSelectQuote={(quoteId) => void selectOrderShippingQuote(desk, quoteId)}
        onIncludeShippingInDeclared={(quoteId) => void includeShippingInCollection(desk, quoteId)}
        onSaveQuote={() => void saveOrderShippingQuote(desk)}
        onClearQuote={() => clearOrderShippingQuote(desk)}
        onPrepareGuide={() => prepareGuideFromPanel(desk)}
        onMarkGuideExternal={() => markPanelGuideExternal(desk, order)}
        onClosePanel={() => closeOrderShippingPanel(desk)}
        onLoadOfficePickupPoints={() => void listOrderPickupOffices(desk)}
        onSelectOfficePickup={(office) => selectOrderPickupOffice(desk, office)}
        onPrintGuide={() => openGuidePrintPrompt(desk, order)}
      />
    </QuorviModal>
  );
}
