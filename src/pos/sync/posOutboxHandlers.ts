import type { OutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { syncLayawayCreate } from "./layawayCreateSync";
import { syncSaleOrOrderCreate } from "./saleOrderCreateSync";

export const posOutboxHandlers: OutboxHandlers = {
  "sale:create": syncSaleOrOrderCreate,
  "order:create": syncSaleOrOrderCreate,
  "layaway:create": syncLayawayCreate,
};
