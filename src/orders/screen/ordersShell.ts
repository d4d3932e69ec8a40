import type { CancellationShell } from "../cancellation/cancellationShell";
import type { OrderEditShell } from "../edit/saveOrderEdit";
import type { OrderDeliveryShell } from "../flow/orderFlowShell";

/** What changing orders needs of the application around the page. */
export type OrdersShell = CancellationShell & OrderDeliveryShell & OrderEditShell;
