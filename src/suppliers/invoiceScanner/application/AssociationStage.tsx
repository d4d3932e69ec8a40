import { CircleCheck, ShoppingCart } from "lucide-react";
import { useEffect, useMemo } from "react";
import { useStore } from "zustand";
import { formatStock } from "../../../inventory/counts/countTexts";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { findSameGoods } from "../../sameGoods";
import { CreditNoteNotice } from "../CreditNoteNotice";
import type { ScannerPartProps } from "../useInvoiceScanner";
import { ApplicationFields } from "./ApplicationFields";
import { AssociationCard } from "./AssociationCard";
import { applyReviewedInvoice, leavePosApplication } from "./applicationSteps";
import { canApplyInvoice, listLineCosts } from "./applyInvoice";
import { listInvoiceProducts } from "./invoiceProducts";
import { OpenPoint } from "./OpenPoint";
import { mayNamePackages, readPackageUnits } from "./packagedLines";

/**
 * Chooses the product of each line, and what the invoice does. Nothing is recorded until the last button is pressed.
 */
export function AssociationStage(part: ScannerPartProps) {
  const { scanner, shell, texts } = part;
  const reviewed = useStore(scanner.store, (state) => state.reviewed);
  const mappings = useStore(scanner.store, (state) => state.mappings);
  const costs = useMemo(
    () => (reviewed && mayNamePackages(reviewed) ? listLineCosts({ reviewed, mappings }) : []),
    [reviewed, mappings],
  );
  const direction = reviewed?.direction ?? "inbound";
  const products = useMemo(() => listInvoiceProducts(shell.inventory, direction), [shell.inventory, direction]);
  useEffect(() => {
    leavePosApplication(scanner);
  });
  if (!reviewed) return null;
  return (
    // The choices are stored nowhere else, so the attribute holds back a new version of the application.
    <div data-quorvi-update-block="true" className="flex flex-col gap-4">
      <header>
        <h2 className="font-semibold">Confirmacion final de asociaciones</h2>
        <p className="text-muted">{texts.associationDescription}</p>
      </header>
      <div className="grid gap-3 @3xl:grid-cols-2">
        {reviewed.lines.map((line, index) => (
          <AssociationCard
            key={line.id}
            scanner={scanner}
            line={line}
            index={index}
            products={products}
            direction={direction}
            cost={costs[index] ?? 0}
            texts={texts}
            restaurantMode={shell.restaurantMode}
          />
        ))}
      </div>
      {direction === "inbound" && reviewed.currency !== "COP" && (
        <p className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          Esta factura esta en {reviewed.currency || "moneda extranjera"}. Quorvi conserva su moneda, pero no aplicara
          costos, compras ni finanzas hasta implementar una conversion de cambio confirmada.
        </p>
      )}
      <CreditNoteNotice documentType={reviewed.documentType} lowersPrice={reviewed.lowersPrice} />
      <ApplicationFields {...part} reviewed={reviewed} />
      <TypedGoodsNotice {...part} />
      <ApplyButton {...part} />
    </div>
  );
}

/** Warns that somebody may have typed in by hand the invoice that is being scanned. */
function TypedGoodsNotice({ scanner, shell }: ScannerPartProps) {
  const { reviewed, mappings, application } = useStore(scanner.store);
  if (reviewed?.direction !== "inbound") return null;
  const goods = mappings.map((mapping, index) => ({
    ...mapping,
    quantity: (reviewed.lines[index]?.quantity ?? 0) * readPackageUnits(mapping),
  }));
  const delivery = { supplierId: application.supplierId, since: reviewed.issueDate, goods, isScanned: true };
  const typed = findSameGoods(delivery, shell.purchases);
  return (
    <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn empty:hidden">
      {typed &&
        `Ya registraste a mano ${formatStock(typed.quantity)} × ${typed.productName} de este proveedor. Si es de esta factura, no la apliques: contaría dos veces.`}
    </p>
  );
}

function ApplyButton({ scanner, shell, texts }: ScannerPartProps) {
  const { reviewed, mappings, application, busy } = useStore(scanner.store);
  const isCart = application.mode === "prepare_pos" && !shell.restaurantMode;
  const invoice = reviewed && { reviewed, mappings, application };
  const isReady = invoice !== null && canApplyInvoice(invoice, shell);
  return (
    <ModalActions>
      {invoice && <OpenPoint invoice={invoice} shell={shell} texts={texts} />}
      <QuorviPrimaryButton
        icon={isCart ? ShoppingCart : CircleCheck}
        loading={busy === "apply"}
        disabled={!isReady || busy !== ""}
        onClick={() => applyReviewedInvoice(scanner)}
        className="col-span-2"
      >
        {isCart ? "Confirmar y preparar POS" : texts.applyAction}
      </QuorviPrimaryButton>
    </ModalActions>
  );
}
