/*
 * Binds the desk and the order tasks into functions that need just the order, and leaves the work
 * to the imported modules.
 */
import type { OrderActions } from "../card/orderActions";
import type { OrderTasks } from "../flow/orderTasks";
import { requestGuideForOrder, waitForGuideRequest } from "./guides/guideRequests";
import { markGuideExternal } from "./guides/markGuideExternal";
import { voidMissingGuideRecord } from "./guides/voidMissingGuideRecord";
import { markGuidePending } from "./printing/markGuides";
import { openOrderShippingPanel } from "./quotes/shippingPanelState";
import type { ShippingDesk } from "./shippingDesk";
import { openGuidePrintPrompt } from "./shippingViews";

/** What can be done about the parcel of an order, on its card and in its menu. */
export function createShippingActions(desk: ShippingDesk, tasks: OrderTasks): OrderActions {
  // The setting is read once, here: after a change, the actions must be created anew to gain or
  // lose the first three.
  return {
    ...(desk.shell.getState().settings.hasEnvios99 && {
      openOrderShippingPanel: (order) => openOrderShippingPanel(desk, order),
      requestGuideForOrder(order) {
        requestGuideForOrder(desk, order);
        // The caller gets this wait, not what the request itself returns.
        return waitForGuideRequest(desk);
      },
      markGuideExternal: (order) => markGuideExternal(desk, order),
    }),
    // From here on nothing depends on the setting, since older guides remain where it is off.
    openGuidePrintPrompt: (order) => openGuidePrintPrompt(desk, order),
    markGuidePending: (order) => tasks.run("printMark", order.id, () => markGuidePending(desk, order)),
    voidMissingGuideRecord: (order) => voidMissingGuideRecord(desk, tasks, order),
  };
}
