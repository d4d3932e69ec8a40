import { InventoryMovementReportModal, type InventoryMovementReportModalProps } from "./InventoryMovementReportModal";
import { loadAdjustments } from "./loadAdjustments";

export interface MovementReportProps extends Omit<InventoryMovementReportModalProps, "onLoadAdjustments"> {
  storeId: string;
}

/** The report's window, with access to the movements that were made by hand. */
export default function MovementReport({ storeId, ...report }: MovementReportProps) {
  return (
    <InventoryMovementReportModal
      {...report}
      onLoadAdjustments={(dateFrom) => loadAdjustments({ storeId, dateFrom, products: report.inventory })}
    />
  );
}
