import { storeOutboxHandlers } from "../admin/stores/storeSettingsSync";
import { customerOutboxHandlers } from "../customers/sync/customerOutboxHandlers";
import { layawayPaymentOutboxHandlers } from "../customers/sync/layawayPaymentSync";
import { financeOutboxHandlers } from "../finance/sync/financeOutboxHandlers";
import { inventoryOutboxHandlers } from "../inventory/sync/inventoryOutboxHandlers";
import type { OutboxHandlers } from "../local-first/sync/outboxHandlerTable";
import { customOrderOutboxHandlers } from "../orders/sync/customOrderSync";
import { orderDeliveryOutboxHandlers } from "../orders/sync/orderDeliverySync";
import { posOutboxHandlers } from "../pos/sync/posOutboxHandlers";
import { reversalOutboxHandlers } from "../pos/sync/reversalSync";
import { restaurantOutboxHandlers } from "../restaurant/sync/restaurantOrderSync";
import { catalogOutboxHandlers } from "../sales/inbox/catalogInboxCloseSync";
import { supplierOutboxHandlers } from "../suppliers/sync/supplierOutboxHandlers";

/** The handlers that bring each kind of waiting change to the cloud. A change without one waits for a person. */
export const outboxHandlers: readonly OutboxHandlers[] = [
  catalogOutboxHandlers,
  customOrderOutboxHandlers,
  customerOutboxHandlers,
  financeOutboxHandlers,
  inventoryOutboxHandlers,
  layawayPaymentOutboxHandlers,
  orderDeliveryOutboxHandlers,
  posOutboxHandlers,
  restaurantOutboxHandlers,
  reversalOutboxHandlers,
  storeOutboxHandlers,
  supplierOutboxHandlers,
];
