/*
 * Renders the closing screen of a scan from the scanner's store and the rights, texts and shell
 * passed in. Each selector returns one small value, so a change in the store causes a new render
 * only when one of those values changes. The buttons hand the scanner to functions that work on
 * it, and the screen follows through the store.
 */
import { CircleCheck, ScanLine, Trash2 } from "lucide-react";
import { useStore } from "zustand";
import { QuorviButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { deleteCurrentInvoiceOriginal } from "./application/applicationSteps";
import { hasProductsToPrice, ProductsToPrice } from "./application/ProductsToPrice";
import { resetInvoiceScan } from "./review/reviewInvoice";
import { ScannerError } from "./ScannerError";
import { getCurrentSourceId } from "./scannerState";
import type { ScannerPartProps } from "./useInvoiceScanner";

/** Confirms that the invoice was recorded, and offers to delete its file. */
export function AppliedStage(part: ScannerPartProps) {
  const { scanner, shell, rights, texts } = part;
  const isDeleted = useStore(scanner.store, (state) => state.isOriginalDeleted);
  // `busy` names the step that is running, so the button only shows its spinner for the deletion
  // and not for another step.
  const isDeleting = useStore(scanner.store, ({ busy }) => busy === "delete-source");
  const hasOriginal = useStore(scanner.store, (state) => getCurrentSourceId(state) !== "");
  // While there are products to price, the button for the next scan isn't the main one, which
  // leaves the emphasis to the prices.
  const asksForPrices = useStore(scanner.store, ({ result }) => hasProductsToPrice(result));
  // The delete button needs the right to manage originals and an original that isn't deleted yet.
  // Offline it stays visible but disabled.
  return (
    <section className="flex flex-col items-center gap-4 py-6 text-center">
      <CircleCheck size={44} strokeWidth={1.7} aria-hidden className="text-good" />
      <div role="status" className="flex max-w-md flex-col gap-1">
        <h2 className="font-semibold text-title">Operacion confirmada</h2>
        <p className="text-muted">{texts.completedDescription}</p>
      </div>
      {isDeleted && (
        <QuorviStatusBadge tone="success" className="py-1 text-left">
          Original eliminado; se conserva solo la informacion estructurada autorizada.
        </QuorviStatusBadge>
      )}
      <ScannerError {...part} />
      <ProductsToPrice {...part} />
      <div className="flex w-full max-w-md flex-col gap-2">
        <QuorviButton isMain={!asksForPrices} icon={ScanLine} onClick={() => resetInvoiceScan(scanner)}>
          Escanear otra factura
        </QuorviButton>
        {rights.manageOriginals && hasOriginal && !isDeleted && (
          <QuorviSecondaryButton
            icon={Trash2}
            loading={isDeleting}
            disabled={!shell.isOnline}
            onClick={() => deleteCurrentInvoiceOriginal(scanner)}
          >
            Eliminar original privado ahora
          </QuorviSecondaryButton>
        )}
      </div>
    </section>
  );
}
