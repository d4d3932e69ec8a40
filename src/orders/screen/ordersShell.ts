import type { StoreRow } from "../../core/rules/storeRow";
import type { AdjustmentShell } from "../../pos/commit/adjustmentRequest";
import type { TeamNotices } from "../../sales/records/recordServices";
import type { CancellationShell } from "../cancellation/cancellationShell";
import type { OrderEditShell } from "../edit/saveOrderEdit";
import type { OrderDeliveryShell } from "../flow/orderFlowShell";

interface RequestShell {
  actions: Pick<TeamNotices, "onAuthorizationRequested">;
}

interface PaymentShell {
  actions: {
    /** Takes a part of what is left to pay for something that is being made. */
    onAddMadeToOrderPayment?: (payment: { order: StoreRow; amount: number }) => Promise<unknown>;
  };
}

/** What changing orders needs of the application around the page. */
export type OrdersShell = AdjustmentShell &
  CancellationShell &
  OrderDeliveryShell &
  OrderEditShell &
  PaymentShell &
  RequestShell;
