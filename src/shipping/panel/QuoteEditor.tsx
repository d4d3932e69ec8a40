/*
 * Joins the form, the offers, the chosen quote and the buttons into one panel that can be edited.
 * The caller's props pass through here once, get a combined busy flag and a wrapped onQuote, and
 * then go on to the children. The form's data stays with the caller, so a change travels up
 * through the callbacks and comes back as new props.
 */
import { useMemo, useRef } from "react";
import { firstText } from "../../core/rules/text";
import { checkFields } from "../../ui/controls/fieldFaults";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { useMunicipalities } from "../places/useMunicipalities";
import { getEnvios99DeliveryType } from "../quotes/deliveryTypes";
import { getOfferedDeliveryType, isOfficePickupEnabled } from "../quotes/officePickup";
import { findMatchingQuoteId } from "../quotes/savedQuote";
import type { GuideState } from "./guideState";
import { OfficePickup } from "./OfficePickup";
import { PanelActions } from "./PanelActions";
import { PanelNote } from "./PanelParts";
import { QuoteForm } from "./QuoteForm";
import { QuoteOptionCards } from "./QuoteOptionCards";
import { getQuoteSignature } from "./quoteSignature";
import { ChosenQuote } from "./sections/ChosenQuote";
import { SavedShipment } from "./sections/SavedShipment";
import type { ShippingPanelProps } from "./shippingPanelProps";
import { useFieldAboveKeyboard } from "./useFieldAboveKeyboard";
import { useOffersInSight } from "./useOffersInSight";
import { useQuoteWithCodes } from "./useQuoteWithCodes";

interface QuoteEditorProps extends ShippingPanelProps {
  guide: GuideState;
}

/** Shows the form, the offers for it, and the chosen one. */
export function QuoteEditor({ guide, ...given }: QuoteEditorProps) {
  const list = useMunicipalities();
  const { isWaiting, askForQuote } = useQuoteWithCodes(given, list.isLoading);
  // Waiting inside useQuoteWithCodes counts like work of the caller, so the cover, the form and
  // the buttons react to both in the same way.
  const busy = given.busy || isWaiting;
  const panel = useRef<HTMLDivElement>(null);
  // The check of the fields doesn't stop the request: its result isn't used, and askForQuote runs
  // in either case.
  const onQuote = () => {
    // While the list of municipalities loads, a city may still get its code from it.
    if (panel.current && !list.isLoading) checkFields(panel.current);
    askForQuote();
  };
  // The order matters: busy and onQuote must follow the spread, or the caller's own values would
  // win and the children would skip the check and the waiting.
  const props = { ...given, busy, onQuote };
  const { form, quoteSnapshot, officePickupState, readOnlyGuide, cartQuoteMode = false } = props;
  // While isKeyboardBusy is set, the buttons at the bottom are left out. The field is handed to
  // the form as its destination.
  const { isKeyboardBusy, field } = useFieldAboveKeyboard(cartQuoteMode);
  // A parcel with a read-only guide shows the delivery type its form holds. For all others
  // getOfferedDeliveryType has the last word, so the form and the office list below follow the
  // same type.
  const deliveryType = readOnlyGuide
    ? getEnvios99DeliveryType(form.deliveryType).value
    : getOfferedDeliveryType(form.deliveryType);
  // The office list needs three things at once: pickup switched on, "office" as the delivery type,
  // and a quote, because offices are confirmed for the quoted carrier and city. Loading offices
  // makes only that list busy, not the whole panel.
  return (
    <div
      ref={panel}
      data-quorvi-update-block="true"
      aria-busy={busy}
      className="relative flex min-h-full flex-col gap-5"
    >
      {busy && <WaitingCover />}
      {props.locked && (
        <PanelNote tone="warning" title="99Envios no está disponible en esta tienda">
          <p>Puedes revisar los datos, pero desde aquí no se cotiza ni se guarda ningún envío.</p>
        </PanelNote>
      )}
      {guide.savedShipment && <SavedShipment shipment={guide.savedShipment} guideReference={guide.reference} />}
      <QuoteForm {...props} list={list} deliveryType={deliveryType} destination={field} />
      <Offers {...props} />
      <ChosenQuote {...props}>
        {isOfficePickupEnabled && deliveryType === "office" && quoteSnapshot && (
          <OfficePickup
            state={officePickupState}
            selectedOffice={quoteSnapshot.officePickup}
            busy={busy || officePickupState?.status === "loading"}
            onLoad={props.onLoadOfficePickupPoints}
            onSelect={props.onSelectOfficePickup}
          />
        )}
      </ChosenQuote>
      {!isKeyboardBusy && <PanelActions {...props} guideReference={guide.reference} />}
    </div>
  );
}

/**
 * Shows the offers of the latest result inside the element that useOffersInSight watches over. The
 * includeShippingBusy flag counts as waiting here too, though it doesn't raise the cover over the
 * panel.
 */
function Offers({ result, quoteSnapshot, onIncludeShippingInDeclared, ...props }: ShippingPanelProps) {
  // Worked out again only when the result is another object, not each time somebody types in the
  // form.
  const signature = useMemo(() => getQuoteSignature(result), [result]);
  const isWaiting = Boolean(props.busy || props.includeShippingBusy);
  const { offers, stayForNextOffers } = useOffersInSight(signature, isWaiting);
  // This must stay below the hooks, since React needs the same hooks in the same order on every
  // drawing, with or without a result.
  if (!result) return null;
  // Including the shipping brings new offers for the same parcel. The hook has to hear of it
  // before the request starts, or the page would scroll although the person is already looking at
  // the cards.
  const include = (quoteId: string) => {
    stayForNextOffers();
    onIncludeShippingInDeclared?.(quoteId);
  };
  // The chosen id comes from an offer in this result that matches the saved quote, and otherwise
  // from the quote itself. The wrapped include is passed on only if the caller gave one, so that
  // the cards can tell whether it is possible.
  return (
    <div ref={offers}>
      <QuoteOptionCards
        result={result}
        selectedQuoteId={findMatchingQuoteId(result, quoteSnapshot) || firstText(quoteSnapshot?.quoteId)}
        preferredCarrierKey={props.preferredCarrierKey}
        busy={props.busy}
        onSelectQuote={props.onSelectQuote}
        onIncludeShippingInDeclared={onIncludeShippingInDeclared && include}
        onDisableShippingInDeclared={props.onDisableShippingInDeclared}
        includeShippingQuoteId={props.includeShippingQuoteId}
        includeShippingBusy={props.includeShippingBusy}
      />
    </div>
  );
}

/** Covers the whole panel, including its buttons. */
function WaitingCover() {
  // The cover reaches a little beyond the panel on all sides. The message is sticky and its box is
  // at most 60% of the screen high, so it stays in sight when a long panel is scrolled.
  return (
    <div role="status" className="absolute -inset-4 z-10 bg-surface/60">
      <div className="sticky top-0 grid h-[min(100%,60dvh)] place-items-center p-4">
        <p className="flex flex-col items-center gap-3 rounded-card border border-line bg-surface px-6 py-4 font-medium">
          <QuorviLoadingSpinner />
          Esperando cotización de 99Envios
        </p>
      </div>
    </div>
  );
}
