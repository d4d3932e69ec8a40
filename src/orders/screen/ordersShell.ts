import type { TransferAccount } from "../../customers/credit/layawayPayments";
import type { AdjustmentShell } from "../../pos/commit/corrections/adjustmentRequest";
import type { TeamNotices } from "../../sales/records/recordServices";
import type { CancellationShell } from "../cancellation/cancellationShell";
import type { WorkPayment } from "../customOrders/takeWorkPayment";
import type { OrderEditShell } from "../edit/saveOrderEdit";
import type { OrderDeliveryShell } from "../flow/orderFlowShell";

interface RequestShell {
  actions: Pick<TeamNotices, "onAuthorizationRequested">;
}

interface PaymentShell {
  actions: {
    /** Takes a part of what is left to pay for something that is being made. */
    onAddMadeToOrderPayment: (payment: WorkPayment) => Promise<unknown>;
    /** The account that the till uses for transfers. */
    getTransferAccount: () => TransferAccount;
  };
}

/** What changing orders needs of the application around the page. */
export type OrdersShell = AdjustmentShell &
  CancellationShell &
  OrderDeliveryShell &
  OrderEditShell &
  PaymentShell &
  RequestShell;
