import type { OutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { createRestoreHandler } from "../../local-first/sync/restoredRecordSync";
import { isDeletedSale } from "./goneSales";
import { syncLayawayCreate } from "./layawayCreateSync";
import { syncSaleOrOrderCreate } from "./saleOrderCreateSync";

export const posOutboxHandlers: OutboxHandlers = {
  "sale:create": syncSaleOrOrderCreate,
  "order:create": syncSaleOrOrderCreate,
  "layaway:create": syncLayawayCreate,
  "sale:restore": createRestoreHandler("sales", isDeletedSale),
  "order:restore": createRestoreHandler("orders"),
  "layaway:restore": createRestoreHandler("layaways"),
  "shift:restore": createRestoreHandler("shifts"),
};
