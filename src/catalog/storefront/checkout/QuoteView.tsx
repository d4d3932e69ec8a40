/*
 * Lets the buyer choose the delivery and the payment, shows the resulting price and starts the
 * order. The parts read one store and change it mostly through the steps for quotes and orders,
 * whose results come back as new state. While a step runs, the quote and everything that depends
 * on it give way to a spinner, so nobody confirms a price that is being replaced. A failure shows
 * its text together with the way out that fits it.
 */
import { ShieldCheck } from "lucide-react";
import { useStore } from "zustand";
import { formatMoney } from "../../../core/rules/money";
import { isServiceConnected } from "../../../core/settings/connectedServices";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../../ui/controls/QuorviLoadingSpinner";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { storefrontAccentButtonStyle } from "../merchandising/accentButtonStyle";
import { CheckoutMethodOption, describeMethod } from "./CheckoutMethodOption";
import { CheckoutNotice } from "./CheckoutNotice";
import {
  type CheckoutState,
  type CheckoutViewProps,
  canConfirm,
  findChosenMethod,
  isRestaurantDelivery,
  isTooCheapToCollect,
  listDeliveryModes,
} from "./checkoutState";
import { type CheckoutTexts, describeCashOnDelivery, getCheckoutTexts } from "./checkoutTexts";
import { OrderTotals } from "./OrderTotals";
import { OrderNoticesCard } from "./outcomes/OrderNoticesCard";
import { describeCashOnDeliveryMinimum, isCashOnDelivery, isTransfer } from "./paymentMethods";
import { startCatalogCheckout } from "./placeOrder";
import {
  chooseDeliveryMode,
  choosePaymentMethod,
  requestCashOnDeliveryFinalQuote,
  requestCheckoutQuote,
} from "./quoteSteps";
import { RecipientFields, showMissingRecipient } from "./RecipientFields";
import { isRecipientKnown } from "./recipient";
import { isSelected, UNKNOWN_PLACE } from "./shippingQuote";

/** Shows the delivery, the price and the ways to pay. */
export function QuoteView({ checkout, page, onClose }: CheckoutViewProps) {
  // Without a selector the view renders again on every change of the store, which it needs,
  // because it passes the whole state on to its parts.
  const state = useStore(checkout.store);
  const texts = getCheckoutTexts(page);
  const { status, quote, methods, deliveryMode } = state;
  const isBusy = status === "quoting" || status === "starting";
  // The old quote stays in the store while a new one is fetched, or while the order is sent, but
  // it isn't shown. This also removes the methods and the confirm button, so neither can be
  // pressed in the meantime.
  const shownQuote = isBusy ? null : quote;
  // This tells about the minimum whichever method is chosen, as soon as the store offers
  // collection and the goods cost too little for it. The confirm button makes its own check, which
  // concerns only the chosen method.
  const refusesCollection = shownQuote?.cashOnDeliveryPolicy.enabled === true && isTooCheapToCollect(shownQuote, page);
  return (
    <div className="flex flex-col gap-4">
      <p className="flex gap-3 rounded-control bg-good-ground px-3 py-2 text-small">
        <ShieldCheck size={18} aria-hidden className="mt-0.5 shrink-0 text-good" />
        <span>
          <span className="block font-semibold">Precio y disponibilidad verificados por Quorvi</span>
          {texts.verified}
        </span>
      </p>
      <DeliveryModes checkout={checkout} page={page} />
      <CheckoutNotice checkout={checkout} />
      {deliveryMode === "pickup" && <p className="text-muted text-small">{texts.pickupNote}</p>}
      {isBusy && (
        <p role="status" className="flex flex-col items-center gap-3 py-8 text-muted">
          <QuorviLoadingSpinner />
          {describeWork(state, texts)}
        </p>
      )}
      {state.error && <Failure checkout={checkout} page={page} onClose={onClose} />}
      {shownQuote && (
        <>
          <OrderTotals state={state} quote={shownQuote} page={page} />
          {isRestaurantDelivery(page) && <OrderNoticesCard checkout={checkout} page={page} />}
          <div role="radiogroup" aria-label="Metodo de pago" className="flex flex-col gap-2">
            {methods.map((method) => (
              <CheckoutMethodOption
                key={method.id}
                method={method}
                page={page}
                isChosen={method.id === state.methodId}
                onChoose={() => void choosePaymentMethod(checkout, method)}
              />
            ))}
          </div>
          {/* These fields stand below the delivery and the payment, which decide what is asked. */}
          <RecipientFields checkout={checkout} page={page} />
          {refusesCollection && (
            <p role="alert" className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
              {describeCashOnDeliveryMinimum(shownQuote)}
            </p>
          )}
          {isServiceConnected("whatsapp") && (
            <QuorviCheckbox
              checked={state.acceptsWhatsAppNotices}
              onChange={({ target }) => checkout.store.setState({ acceptsWhatsAppNotices: target.checked })}
              label="Recibir avisos operativos por WhatsApp"
              description="Es opcional. Autorizas a esta tienda a avisarte sobre este pedido, su pago y entrega mediante plantillas de Meta; no autoriza publicidad."
            />
          )}
          {canConfirm(state) && <ConfirmButton checkout={checkout} page={page} />}
        </>
      )}
    </div>
  );
}

/**
 * Sending the order is tested first, because its text is the same for both ways of delivery.
 * Otherwise a price is being asked, and the text depends on the delivery.
 */
function describeWork({ status, deliveryMode }: CheckoutState, texts: CheckoutTexts): string {
  if (status === "starting") return texts.starting;
  return deliveryMode === "shipping" ? texts.quotingShipping : texts.quotingPickup;
}

type PartProps = Pick<CheckoutViewProps, "checkout" | "page">;

/** If the store's colour is as light as the page, only this border shows which mode is chosen. */
const CHOSEN_MODE = { ...storefrontAccentButtonStyle, borderColor: "var(--app-text)" };

/**
 * Offers the modes that the page allows. They stay usable while a price is being asked, so a buyer
 * can change their mind without waiting, but they are locked while the order is sent, since the
 * order already carries a mode.
 */
function DeliveryModes({ checkout, page }: PartProps) {
  const { deliveryMode, status } = useStore(checkout.store);
  const texts = getCheckoutTexts(page);
  return (
    <fieldset aria-label="Entrega" className="flex gap-2">
      {listDeliveryModes(page).map((mode) => (
        <QuorviSecondaryButton
          key={mode}
          aria-pressed={mode === deliveryMode}
          disabled={status === "starting"}
          autoLoading={false}
          onClick={() => void chooseDeliveryMode(checkout, mode)}
          style={mode === deliveryMode ? CHOSEN_MODE : undefined}
          className="flex-1"
        >
          {texts[mode]}
        </QuorviSecondaryButton>
      ))}
    </fieldset>
  );
}

/**
 * Shows the error with at most one button. An error may also stand beside a valid price, with the
 * status "ready", for instance when the goods cost too little to collect; then there is nothing to
 * repeat. If the order can go by WhatsApp, that replaces the retry, and if the store takes no such
 * orders, only the text remains. A place that isn't recognised sends the buyer back to their data,
 * because the same request would fail again.
 */
function Failure({ checkout, page, onClose }: CheckoutViewProps) {
  const { status, error, offersWhatsApp } = useStore(checkout.store);
  return (
    <div role="alert" className="flex flex-col gap-3 rounded-control bg-bad-ground p-3 text-bad">
      <p>{error}</p>
      {status === "error" &&
        !offersWhatsApp &&
        (error === UNKNOWN_PLACE ? (
          <QuorviSecondaryButton onClick={onClose}>Corregir mis datos</QuorviSecondaryButton>
        ) : (
          <QuorviSecondaryButton onClick={() => retry(checkout)}>Reintentar</QuorviSecondaryButton>
        ))}
      {offersWhatsApp && page.whatsappOrderEnabled && (
        <QuorviSecondaryButton onClick={page.onFallbackToWhatsApp}>Crear pedido por WhatsApp</QuorviSecondaryButton>
      )}
    </div>
  );
}

/**
 * Repeats the step that failed, chosen from the state at the moment of the click. If the answer to
 * an order got lost, the order itself is sent again. If payment at the door is chosen and a
 * standard price is at hand, only the price with collection is asked again. In all other cases the
 * whole quote is renewed.
 */
function retry(checkout: PartProps["checkout"]): Promise<unknown> {
  const state = checkout.store.getState();
  if (state.failedStep === "answer") return startCatalogCheckout(checkout);
  const { standardShipping } = state;
  // A standard price counts only if a carrier's option is selected in it. Without one there is
  // nothing to build on, and the quote starts from the beginning.
  const base = isSelected(standardShipping) ? standardShipping : undefined;
  if (base && isCashOnDelivery(findChosenMethod(state))) return requestCashOnDeliveryFinalQuote(checkout);
  // The chosen method is passed along, so that a retry doesn't silently move the buyer to another
  // way to pay.
  return requestCheckoutQuote(checkout, { base, preferredMethodId: state.methodId });
}

/**
 * Stands at the end of the view and shows one of two buttons. As long as the recipient's data are
 * incomplete, it leads to the fields instead of ordering; after that it names the action and the
 * exact amount.
 */
function ConfirmButton({ checkout, page }: PartProps) {
  const state = useStore(checkout.store);
  const method = findChosenMethod(state);
  // A small amount blocks the order only if the buyer wants to pay at the door. With the same cart
  // a transfer or a gateway can still be confirmed.
  const isRefused = isCashOnDelivery(method) && isTooCheapToCollect(state.quote, page);
  const canOrder = method !== undefined && !isRefused;
  if (!isRecipientKnown(state, page)) {
    return (
      <div data-quorvi-modal-footer="true">
        <QuorviSecondaryButton onClick={showMissingRecipient} className="w-full">
          Completa tus datos para el envío
        </QuorviSecondaryButton>
      </div>
    );
  }
  return (
    <div data-quorvi-modal-footer="true">
      {/* The first method is preselected, and may be out of sight on a small phone, so it is named here. */}
      {method && isTransfer(method) && (
        <p className="mb-2 text-center text-muted text-small">
          Pagas por transferencia: {describeMethod(method, page)}
        </p>
      )}
      <QuorviPrimaryButton
        disabled={!canOrder}
        onClick={() => startCatalogCheckout(checkout)}
        style={canOrder ? storefrontAccentButtonStyle : undefined}
        className="w-full tabular-nums"
      >
        {method ? `${describeConfirmation(method, page)} ${formatMoney(method.total)}` : "Selecciona metodo de pago"}
      </QuorviPrimaryButton>
    </div>
  );
}

/**
 * The verb tells what a press does: a transfer creates the order and is paid later, payment at the
 * door confirms it, and a gateway takes the money now. The caller adds the method's total.
 */
function describeConfirmation(method: CheckoutState["methods"][number], page: PartProps["page"]): string {
  if (isTransfer(method)) return getCheckoutTexts(page).create;
  return isCashOnDelivery(method) ? describeCashOnDelivery(page).confirm : "Pagar";
}
