/*
 * Connects the shared shipping panel to the quote held in the sale store. Mounting the dialog
 * begins that quote and unmounting forgets it; in between, the panel's callbacks go to functions
 * that work on the stores, and the changed state comes back as props. Whether the shipping is free
 * decides between a note for the user and the notice about collecting it, and also whether the
 * panel may add the shipping to the collected amount.
 */
import { useLayoutEffect } from "react";
import { PanelNote } from "../../shipping/panel/PanelParts";
import { ShippingPanel } from "../../shipping/panel/ShippingPanel";
import { mergeSelectedQuoteIntoResult } from "../../shipping/quotes/savedQuote";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { isShippingFree } from "../sale/posTotals";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { addQuotedShippingToCart } from "./addQuotedShippingToCart";
import { CollectionNotice } from "./CollectionNotice";
import { deductShippingFromCollection, includeShippingInCollection } from "./cartCollection";
import { loadCartOfficePickupPoints, selectCartOfficePickup } from "./cartOfficePickup";
import { clearCartShippingQuote, quoteCartShipping, selectCartShippingQuote } from "./cartQuote";
import type { CartShippingQuoteState } from "./cartQuoteState";
import { beginCartQuote, closeCartQuote, forgetCartQuote } from "./cartQuoteWindow";
import { updateCartQuoteForm } from "./updateCartQuoteForm";

/** Quotes the shipping of a cart. The guide is made once there is an order. */
export default function CartQuoteDialog() {
  const stores = usePosStores();
  const quote = usePosSale(({ cartQuote }) => cartQuote);
  const settings = usePosShell((shell) => shell.settings);
  // Worked out from the sale and the settings together, so the dialog follows a change in either
  // while it is open.
  const isFree = usePosSale((sale) => isShippingFree(sale, settings));
  // A layout effect runs before the browser paints, so the empty first render isn't seen. The
  // cleanup drops the quote however the dialog goes away, and also when the stores are exchanged.
  useLayoutEffect(() => {
    beginCartQuote(stores);
    return () => forgetCartQuote(stores);
  }, [stores]);
  // There is no quote on the first render, nor after it has been closed or forgotten. The hooks
  // above must run all the same, so this return comes after them.
  if (!quote) return null;
  return (
    <>
      <QuorviModal
        isOpen
        onClose={quote.isBusy ? undefined : () => closeCartQuote(stores)}
        title="Cotiza Envio 99Envios"
        backLayerId="pos:shipping-quote"
        backLayerPriority={930}
        maxWidth="sm:max-w-3xl"
        mobileFull
      >
        {isFree && <FreeShippingNote />}
        <CartPanel quote={quote} isFree={isFree} />
      </QuorviModal>
      {!isFree && <CollectionNotice />}
    </>
  );
}

function FreeShippingNote() {
  return (
    <div className="mb-5">
      <PanelNote title="Envío gratis para el cliente">
        <p>Paga solo los productos. Tu tienda asume el envío, también si el pago es contra entrega.</p>
      </PanelNote>
    </div>
  );
}

interface CartPanelProps {
  quote: CartShippingQuoteState;
  /** True if the customer doesn't pay the shipping, which then can't be collected at the door. */
  isFree: boolean;
}

/**
 * Translates the quote's state into the panel's props. The chosen quote is merged into the result,
 * so that the panel gets both as one. With free shipping the callback for adding the price is left
 * out rather than disabled.
 */
function CartPanel({ quote, isFree }: CartPanelProps) {
  const stores = usePosStores();
  const envios99Enabled = usePosShell(({ settings }) => settings.envios99Enabled);
  // Missing for users who may not edit the warehouse's address; the panel then treats the origin
  // as fixed.
  const editOrigin = usePosShell(({ actions }) => actions.onEditShippingOrigin);
  const { order, form, result, quoteSnapshot, errorMessage, officePickupState, preferredCarrierKey } = quote;
  return (
    <ShippingPanel
      order={order}
      form={form}
      quoteSnapshot={quoteSnapshot}
      errorMessage={errorMessage}
      officePickupState={officePickupState}
      preferredCarrierKey={preferredCarrierKey}
      cartQuoteMode
      locked={!envios99Enabled}
      result={mergeSelectedQuoteIntoResult(result, quoteSnapshot)}
      busy={quote.isBusy}
      includeShippingQuoteId={quote.includingQuoteId}
      includeShippingBusy={quote.includingQuoteId !== ""}
      onChange={(field, value) => updateCartQuoteForm(stores, field, value)}
      onQuote={() => quoteCartShipping(stores)}
      onSelectQuote={(quoteId) => selectCartShippingQuote(stores, quoteId)}
      onSaveQuote={() => addQuotedShippingToCart(stores)}
      onIncludeShippingInDeclared={isFree ? undefined : (quoteId) => includeShippingInCollection(stores, quoteId)}
      onDisableShippingInDeclared={() => deductShippingFromCollection(stores)}
      onClearQuote={() => clearCartShippingQuote(stores)}
      onLoadOfficePickupPoints={() => loadCartOfficePickupPoints(stores)}
      onSelectOfficePickup={(office) => selectCartOfficePickup(stores, office)}
      isOriginFixed={!editOrigin}
      onEditOrigin={() => {
        // A running request still writes to this quote, so leaving for the address has to wait,
        // just as the window can't be closed while busy. The quote is closed before the editor
        // opens, so that the two don't lie on top of each other.
        if (quote.isBusy) return;
        closeCartQuote(stores);
        editOrigin?.();
      }}
    />
  );
}
