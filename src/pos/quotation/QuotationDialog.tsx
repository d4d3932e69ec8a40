/*
 * Shows the cart as quotation cards in a modal, with buttons to copy, send or print it.
 * QuotationDialog supplies the frame and its width, while Quotation builds the sections from the
 * sale and the shell. The same sections go to the cards and to useQuoteImage, so the picture is
 * drawn from what is on screen. Copying passes on the promise of that picture; sending and
 * printing are given just the stores.
 */
import { Copy, Printer } from "lucide-react";
import { useMemo } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { WhatsAppLogoIcon } from "../../ui/feedback/WhatsAppLogoIcon";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosPrinter } from "../receipt/printPosReceipt";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { AdvancePaymentComparison, ApplyAdvancePayment } from "./AdvancePaymentComparison";
import { getAdvancePaymentQuote } from "./advancePaymentState";
import { useQuoteImage } from "./image/useQuoteImage";
import { QuotationCard } from "./QuotationCard";
import { copyQuote, openQuoteCustomerChat, printCartQuote } from "./quotationActions";
import { buildQuotationSections } from "./quotationSections";

/** Shows what the cart would cost, for a customer who is still deciding. Nothing is recorded. */
export default function QuotationDialog({ onClose }: { onClose: () => void }) {
  // The wide frame needs a price for the cart as it is now. While the carriers are being asked,
  // after an error, or once the cart has changed, there is no current snapshot and the dialog
  // keeps its normal width.
  const isCompared = usePosSale((state) => Boolean(getAdvancePaymentQuote(state)?.snapshot));
  const storeName = usePosShell(({ settings }) => settings.storeName);
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={`Cotizacion - ${storeName}`}
      backLayerId="pos:quotation"
      backLayerLabel="Cotizacion"
      maxWidth={isCompared ? "sm:max-w-3xl" : undefined}
    >
      <Quotation />
    </QuorviModal>
  );
}

function Quotation() {
  const stores = usePosStores();
  const sale = usePosSale((state) => state);
  const shell = usePosShell((state) => state);
  // Keeps the same array while sale and shell stay the same. Without it, each render would hand
  // useQuoteImage a new array and make it describe the whole quotation again.
  const sections = useMemo(() => buildQuotationSections(sale, shell), [sale, shell]);
  // getImage returns the drawing that is under way or done, and starts a new one if the last
  // attempt failed. The copy button therefore passes its promise on without waiting for it.
  const { isPreparing, getImage } = useQuoteImage(sections);
  // Disables the print button while a print is being opened, so that a second press can't start
  // another.
  const isPrinting = usePosPrinter((printer) => printer.isPrinting);
  // The shell copies whenever the picture is there. A browser does it during the press, or not at all.
  const mustWait = isPreparing && !isQuorviNativeAndroid();
  return (
    <>
      <div className={`grid grid-cols-1 gap-4 ${sections.length > 1 ? "md:grid-cols-2" : ""}`}>
        {sections.map((section) => (
          <QuotationCard key={section.key} section={section}>
            {section.key === "advance" && <ApplyAdvancePayment />}
          </QuotationCard>
        ))}
      </div>
      <AdvancePaymentComparison />
      <ModalActions className="mt-4 sm:grid-cols-3">
        <QuorviPrimaryButton
          icon={Copy}
          disabled={mustWait}
          onClick={() => copyQuote(stores, getImage())}
          className="max-sm:col-span-2"
        >
          {mustWait ? "Preparando" : "Copiar"}
        </QuorviPrimaryButton>
        <QuorviSecondaryButton icon={WhatsAppLogoIcon} onClick={() => openQuoteCustomerChat(stores)}>
          Enviar
        </QuorviSecondaryButton>
        <QuorviSecondaryButton icon={Printer} disabled={isPrinting} onClick={() => printCartQuote(stores)}>
          {isPrinting ? "Abriendo" : "Imprimir"}
        </QuorviSecondaryButton>
      </ModalActions>
    </>
  );
}
