import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { useStepStart } from "../../../ui/useStepStart";
import { CollectionProgress } from "./CollectionProgress";
import type { CatalogCheckoutSheetProps } from "./checkoutSheetProps";
import { type Checkout, type CheckoutServices, createCheckout, getCheckoutView } from "./checkoutState";
import { CashOnDeliveryOutcome } from "./outcomes/CashOnDeliveryOutcome";
import { PaymentOutcome } from "./outcomes/PaymentOutcome";
import { TransferOutcome } from "./outcomes/TransferOutcome";
import { followTransfer } from "./paymentStatus";
import { QuoteView } from "./QuoteView";
import { followPage, openCheckout, renewQuoteAfterPause } from "./quoteSteps";

interface CheckoutDialogProps extends CatalogCheckoutSheetProps {
  services: CheckoutServices;
}

export function CheckoutDialog({ services, themeStyle, onClose, ...page }: CheckoutDialogProps) {
  const [checkout] = useState(() => createCheckout(page, services));
  useEffect(() => openCheckout(checkout), [checkout]);
  useEffect(() => followPage(checkout, page));
  useReturns(checkout);
  const view = useStore(checkout.store, getCheckoutView);
  // A result or an error appears at the top, while the button that led to it is at the bottom. So both scroll to the
  // top.
  const error = useStore(checkout.store, (state) => state.error);
  const { root, content } = useStepStart(`${view} ${error}`);
  // Short steps lie at the lower edge of the screen, together with their buttons.
  const isOver = view !== "quote" && view !== "quoting-cod";
  const isConfirmation = page.restaurantMode || page.restaurantDeliveryQuote !== null;
  const View = VIEWS[view];
  return (
    <QuorviModal
      isOpen
      hasAddress
      onClose={onClose}
      title={isConfirmation ? "Confirmar pedido" : "Pago seguro"}
      mobileFull={!isOver}
      allowTouchScroll
      panelStyle={themeStyle}
      overlayClassName="quorvi-public-catalog-modal"
      backLayerId="public-catalog:checkout"
      backLayerLabel={view === "transfer" ? "Orden creada" : "Pago seguro"}
      backLayerPriority={1_120}
    >
      <div ref={root} className="scroll-mt-4">
        <div ref={content} tabIndex={-1} className="outline-none">
          <View checkout={checkout} page={page} onClose={onClose} />
        </div>
      </div>
    </QuorviModal>
  );
}

const VIEWS = {
  quote: QuoteView,
  "quoting-cod": CollectionProgress,
  transfer: TransferOutcome,
  "cash-on-delivery": CashOnDeliveryOutcome,
  payment: PaymentOutcome,
};

/** The store may decide about a transfer while the page lies open on a computer. */
const FOLLOW_EVERY_MS = 60_000;

/**
 * Renews the carriers' prices when the buyer comes back to the page. They expire while somebody looks up an address or
 * answers a call. Whoever comes back from their bank learns whether the order still stands.
 */
function useReturns(checkout: Checkout): void {
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    const renew = () => {
      if (document.visibilityState === "visible") void renewQuoteAfterPause(checkout);
    };
    window.addEventListener("pageshow", renew, { signal });
    window.addEventListener("focus", renew, { signal });
    document.addEventListener("visibilitychange", renew, { signal });
    const follow = () => {
      if (document.visibilityState === "visible") void followTransfer(checkout);
    };
    document.addEventListener("visibilitychange", follow, { signal });
    const timer = setInterval(follow, FOLLOW_EVERY_MS);
    return () => {
      listening.abort();
      clearInterval(timer);
    };
  }, [checkout]);
}
