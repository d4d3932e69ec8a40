import { useState } from "react";
import { formatStock } from "../../../../inventory/counts/countTexts";
import { toIsoDateText } from "../../../../ui/controls/calendarDates";
import type { SupplierPurchaseRecord } from "../../../purchases";
import { findSameGoods } from "../../../sameGoods";
import type { PurchaseForm } from "./purchaseForm";

const DAYS_BEFORE = 3;

/** Warns that somebody else may have scanned the invoice that is being typed. */
export function ScannedGoodsNotice({
  form: { supplierId, rows },
  purchases,
}: {
  form: PurchaseForm;
  purchases: readonly SupplierPurchaseRecord[];
}) {
  const [since] = useState(() => {
    const day = new Date();
    day.setDate(day.getDate() - DAYS_BEFORE);
    return toIsoDateText(day);
  });
  const scanned = findSameGoods({ supplierId, since, goods: rows, isScanned: false }, purchases);
  return (
    <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn empty:hidden">
      {scanned &&
        `Ya entraron ${formatStock(scanned.quantity)} × ${scanned.productName} con una factura escaneada de este proveedor. Si es la misma, no la registres: contaría dos veces.`}
    </p>
  );
}
