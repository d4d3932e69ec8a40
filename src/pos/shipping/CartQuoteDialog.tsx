import { useLayoutEffect } from "react";
import { ShippingPanel } from "../../shipping/panel/ShippingPanel";
import { mergeSelectedQuoteIntoResult } from "../../shipping/quotes/savedQuote";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { addQuotedShippingToCart } from "./addQuotedShippingToCart";
import { CollectionNotice } from "./CollectionNotice";
import { deductShippingFromCollection, includeShippingInCollection } from "./cartCollection";
import { loadCartOfficePickupPoints, selectCartOfficePickup } from "./cartOfficePickup";
import { clearCartShippingQuote, quoteCartShipping, selectCartShippingQuote } from "./cartQuote";
import type { CartShippingQuoteState } from "./cartQuoteState";
import { beginCartQuote, closeCartQuote, forgetCartQuote } from "./cartQuoteWindow";
import { updateCartQuoteForm } from "./updateCartQuoteForm";

/** What it costs to send the cart, while it is still one. Its guide is made once there is an order. */
export default function CartQuoteDialog() {
  const stores = usePosStores();
  const quote = usePosSale(({ cartQuote }) => cartQuote);
  useLayoutEffect(() => {
    beginCartQuote(stores);
    return () => forgetCartQuote(stores);
  }, [stores]);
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
        <CartPanel quote={quote} />
      </QuorviModal>
      <CollectionNotice />
    </>
  );
}

function CartPanel({ quote }: { quote: CartShippingQuoteState }) {
  const stores = usePosStores();
  const envios99Enabled = usePosShell(({ settings }) => settings.envios99Enabled);
  const { order, form, result, quoteSnapshot, errorMessage, officePickupState, preferredCarrierKey } = quote;
  return (
    <ShippingPanel
      {...{ order, form, quoteSnapshot, errorMessage, officePickupState, preferredCarrierKey }}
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
      onIncludeShippingInDeclared={(quoteId) => includeShippingInCollection(stores, quoteId)}
      onDisableShippingInDeclared={() => deductShippingFromCollection(stores)}
      onClearQuote={() => clearCartShippingQuote(stores)}
      onLoadOfficePickupPoints={() => loadCartOfficePickupPoints(stores)}
      onSelectOfficePickup={(office) => selectCartOfficePickup(stores, office)}
      onEditOrigin={() => {
        if (quote.isBusy) return;
        closeCartQuote(stores);
        stores.shell.getState().actions.onEditShippingOrigin();
      }}
    />
  );
}
