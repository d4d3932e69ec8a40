import { Printer } from "lucide-react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { CopyableOrderNumber } from "../../ui/feedback/CopyableText";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { printPosReceipt, usePosPrinter } from "../receipt/printPosReceipt";
import type { ReceiptJob } from "../sale/posSaleState";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";

/** Asks after a sale whether the customer wants it on paper. The next sale can begin behind it. */
export function ReceiptPrompt() {
  const { sale } = usePosStores();
  const receipt = usePosSale(({ pendingReceipt }) => pendingReceipt);
  const close = () => sale.setState({ pendingReceipt: null });
  return (
    <QuorviModal
      isOpen={receipt !== null}
      onClose={close}
      title="Imprimir recibo"
      maxWidth="sm:max-w-sm"
      backLayerId="pos:receipt"
    >
      {receipt && <ReceiptQuestion receipt={receipt} onAnswer={close} />}
    </QuorviModal>
  );
}

function ReceiptQuestion({ receipt, onAnswer }: { receipt: ReceiptJob; onAnswer: () => void }) {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const showNotification = usePosShell(({ actions }) => actions.showNotification);
  const isPrinting = usePosPrinter((printer) => printer.isPrinting);
  const order = restaurantMode ? "pedido" : "orden";
  const print = () => {
    onAnswer();
    void printPosReceipt(receipt, showNotification);
  };
  return (
    <>
      <div className="flex items-center gap-4">
        <span className="grid size-12 shrink-0 place-items-center rounded-full bg-surface-2">
          <Printer size={21} aria-hidden />
        </span>
        <div className="min-w-0">
          <p className="font-medium text-input">
            ¿Deseas imprimir el recibo de {restaurantMode ? "este" : "esta"} {order}?
          </p>
          {receipt.orderNumber && (
            <CopyableOrderNumber
              value={receipt.orderNumber}
              showNotification={showNotification}
              className="text-muted tabular-nums"
            >
              {restaurantMode ? "Pedido" : "Orden"} {receipt.orderNumber}
            </CopyableOrderNumber>
          )}
        </div>
      </div>
      <ModalActions className="mt-5">
        <QuorviSecondaryButton onClick={onAnswer}>Ahora no</QuorviSecondaryButton>
        <QuorviPrimaryButton icon={Printer} disabled={isPrinting} onClick={print}>
          Imprimir
        </QuorviPrimaryButton>
      </ModalActions>
    </>
  );
}
