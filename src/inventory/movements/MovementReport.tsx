import type { InventoryProduct } from "../../goods/model/productRecord";
import { loadCloudHistories } from "../counts/stockCountServices";
import { InventoryMovementReportModal, type InventoryMovementReportModalProps } from "./InventoryMovementReportModal";
import { collectStockCountAdjustments, mergeMovementAdjustments } from "./movementAdjustments";
import { readInventoryMovementLog } from "./movementLog";

export interface MovementReportProps extends Omit<InventoryMovementReportModalProps, "onLoadAdjustments"> {
  storeId: string;
}

/** The report's window, and the way to what was corrected by hand. */
export default function MovementReport({ storeId, ...report }: MovementReportProps) {
  return (
    <InventoryMovementReportModal {...report} onLoadAdjustments={() => loadAdjustments(storeId, report.products)} />
  );
}

/** Without a network, what this device has added and corrected. */
async function loadAdjustments(storeId: string, products: readonly InventoryProduct[]) {
  const histories = await loadCloudHistories(storeId).catch(() => []);
  const logged = readInventoryMovementLog(storeId);
  return mergeMovementAdjustments(logged, collectStockCountAdjustments(histories), products);
}
