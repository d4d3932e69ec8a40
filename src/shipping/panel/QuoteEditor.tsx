import { useEffect, useMemo, useState } from "react";
import { firstText } from "../../core/rules/text";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { useMunicipalities } from "../places/useMunicipalities";
import { getEnvios99DeliveryType } from "../quotes/deliveryTypes";
import { getOfferedDeliveryType, isOfficePickupEnabled } from "../quotes/officePickup";
import { getOrderDestinationAddress } from "../quotes/orderCustomer";
import { findMatchingQuoteId } from "../quotes/savedQuote";
import type { GuideState } from "./guideState";
import { OfficePickup } from "./OfficePickup";
import { isOriginComplete } from "./OriginSummary";
import { PanelActions } from "./PanelActions";
import { PanelNote } from "./PanelParts";
import { QuoteOptionCards } from "./QuoteOptionCards";
import { getQuoteSignature } from "./quoteSignature";
import { ChosenQuote } from "./sections/ChosenQuote";
import { OptionsSection } from "./sections/OptionsSection";
import { PackageSection } from "./sections/PackageSection";
import { RouteSection } from "./sections/RouteSection";
import { SavedShipment } from "./sections/SavedShipment";
import { ValueSection } from "./sections/ValueSection";
import type { ShippingPanelProps } from "./shippingPanelProps";
import { useFieldAboveKeyboard } from "./useFieldAboveKeyboard";
import { useFormRules } from "./useFormRules";
import { useOffersInSight } from "./useOffersInSight";

interface QuoteEditorProps extends ShippingPanelProps {
  guide: GuideState;
}

/** The form, the offers that it brought, and what is chosen of them. */
export function QuoteEditor({ guide, ...props }: QuoteEditorProps) {
  const { order, form, result, quoteSnapshot, onChange, readOnlyGuide } = props;
  const { busy = false, includeShippingBusy = false, cartQuoteMode = false } = props;
  const list = useMunicipalities();
  const [isOriginEdited, setIsOriginEdited] = useState(false);
  const originEditor = useOriginEditor(props);

  const [isDestinationFree, setIsDestinationFree] = useState(false);
  const isReleased = isDestinationFree || form.destinationManuallyUnlocked || form.destinationDetachedFromCustomer;
  const isDestinationLocked = !isReleased && getOrderDestinationAddress(order) !== "";
  useFormRules({ ...props, municipalities: list.municipalities, isOriginEdited, isDestinationLocked });

  const signature = useMemo(() => getQuoteSignature(result), [result]);
  const { offers, stayForNextOffers } = useOffersInSight(signature, busy || includeShippingBusy);
  const { isKeyboardBusy, field } = useFieldAboveKeyboard(cartQuoteMode);
  const deliveryType = readOnlyGuide
    ? getEnvios99DeliveryType(form.deliveryType).value
    : getOfferedDeliveryType(form.deliveryType);

  return (
    <div data-quorvi-update-block="true" aria-busy={busy} className="relative flex min-h-full flex-col gap-5">
      {busy && <WaitingCover />}
      {props.locked && (
        <PanelNote tone="warning" title="99Envios no está disponible en esta tienda">
          <p>Puedes revisar los datos, pero desde aquí no se cotiza ni se guarda ningún envío.</p>
        </PanelNote>
      )}
      {guide.savedShipment && <SavedShipment shipment={guide.savedShipment} guideReference={guide.reference} />}
      <fieldset disabled={busy} aria-label="Datos del envío" className="flex flex-col gap-5">
        <RouteSection
          form={form}
          onChange={onChange}
          list={list}
          busy={busy}
          isDestinationLocked={isDestinationLocked}
          isOriginOpen={originEditor.isOpen}
          onEditOrigin={originEditor.toggle}
          onOriginTyped={() => setIsOriginEdited(true)}
          onDestinationTyped={() => setIsDestinationFree(true)}
          destination={field}
          onClearQuote={
            props.onClearQuote &&
            (() => {
              setIsDestinationFree(true);
              props.onClearQuote?.();
            })
          }
        />
        <PackageSection form={form} onChange={onChange} />
        <ValueSection order={order} form={form} deliveryType={deliveryType} busy={busy} onChange={onChange} />
        <OptionsSection form={form} onChange={onChange} />
      </fieldset>
      {result && (
        <div ref={offers}>
          <QuoteOptionCards
            result={result}
            selectedQuoteId={findMatchingQuoteId(result, quoteSnapshot) || firstText(quoteSnapshot?.quoteId)}
            preferredCarrierKey={props.preferredCarrierKey}
            busy={busy}
            onSelectQuote={props.onSelectQuote}
            onIncludeShippingInDeclared={
              props.onIncludeShippingInDeclared &&
              ((quoteId) => {
                stayForNextOffers();
                props.onIncludeShippingInDeclared?.(quoteId);
              })
            }
            onDisableShippingInDeclared={props.onDisableShippingInDeclared}
            includeShippingQuoteId={props.includeShippingQuoteId}
            includeShippingBusy={includeShippingBusy}
          />
        </div>
      )}
      <ChosenQuote {...props}>
        {isOfficePickupEnabled && deliveryType === "office" && quoteSnapshot && (
          <OfficePickup
            state={props.officePickupState}
            selectedOffice={quoteSnapshot.officePickup}
            busy={busy || props.officePickupState?.status === "loading"}
            onLoad={props.onLoadOfficePickupPoints}
            onSelect={props.onSelectOfficePickup}
          />
        )}
      </ChosenQuote>
      {!isKeyboardBusy && <PanelActions {...props} guideReference={guide.reference} />}
    </div>
  );
}

/** The warehouse is changed here only where the host has no better place for it. */
function useOriginEditor({ form, onEditOrigin }: ShippingPanelProps) {
  const [isOpen, setIsOpen] = useState(false);
  const isNeeded = !onEditOrigin && !isOriginComplete(form);
  useEffect(() => {
    if (isNeeded) setIsOpen(true);
  }, [isNeeded]);
  return { isOpen: isOpen && !onEditOrigin, toggle: onEditOrigin ?? (() => setIsOpen(!isOpen)) };
}

/** Over the whole panel, its buttons included. */
function WaitingCover() {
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
