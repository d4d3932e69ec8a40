import type { OrderActions } from "../card/orderActions";
import type { OrderTasks } from "../flow/orderTasks";
import { markGuideExternal } from "./externalGuide";
import { requestGuideForOrder, waitForGuideRequest } from "./guideRequests";
import { voidMissingGuideRecord } from "./missingGuide";
import { markGuidePending } from "./printing/markGuides";
import { openGuidePrintPrompt } from "./printing/openGuidePrintPrompt";
import type { ShippingDesk } from "./shippingDesk";
import { openOrderShippingPanel } from "./shippingPanelState";

/** What can be done about the parcel of an order, on its card and in its menu. */
export function createShippingActions(desk: ShippingDesk, tasks: OrderTasks): OrderActions {
  return {
    openOrderShippingPanel: (order) => openOrderShippingPanel(desk, order),
    requestGuideForOrder(order) {
      requestGuideForOrder(desk, order);
      return waitForGuideRequest(desk);
    },
    markGuideExternal: (order) => markGuideExternal(desk, order),
    openOrderGuideView: (order) => openGuidePrintPrompt(desk, order),
    markOrderGuidePendingPrint: (order) => tasks.run("printMark", order.id, () => markGuidePending(desk, order)),
    voidMissingGuideRecord: (order) => voidMissingGuideRecord(desk, tasks, order),
  };
}
