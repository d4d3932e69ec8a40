/*
 * Lays out the sections of the quote's form and decides which parts of the route can be typed in.
 * The values belong to the caller; only the editing flags live here, and they last as long as the
 * component stays mounted. The whole form is one fieldset, so being busy disables every field in
 * it at once.
 */
import { useEffect, useState } from "react";
import { isOrderPaid } from "../../core/rules/orderState";
import { getOrderDestinationAddress } from "../quotes/orderCustomer";
import { isCartPreview } from "../quotes/shippingOrder";
import { isOriginComplete } from "./OriginSummary";
import { OptionsSection } from "./sections/OptionsSection";
import { PackageSection } from "./sections/PackageSection";
import { RouteSection, type RouteSectionProps } from "./sections/RouteSection";
import { ValueSection } from "./sections/ValueSection";
import type { ShippingPanelProps } from "./shippingPanelProps";
import { useFormRules } from "./useFormRules";

interface QuoteFormProps extends ShippingPanelProps, Pick<RouteSectionProps, "destination" | "list"> {
  deliveryType: string;
}

export function QuoteForm({ deliveryType, destination, list, ...props }: QuoteFormProps) {
  const { order, form, onChange, onClearQuote, busy = false } = props;
  const originEditor = useOriginEditor(props);
  // Tells useFormRules that the warehouse was typed by hand, so that a city being changed isn't
  // filled in again under the person's fingers.
  const [isOriginEdited, setIsOriginEdited] = useState(false);
  const [isDestinationFree, setIsDestinationFree] = useState(false);
  const isReleased = isDestinationFree || form.destinationManuallyUnlocked || form.destinationDetachedFromCustomer;
  // Locked means that the order has an address and nothing has released it. An order without an
  // address is open from the start.
  const isDestinationLocked = !isReleased && getOrderDestinationAddress(order) !== "";
  const { municipalities } = list;
  // A city that isn't recognised opens only the city field. The address stays locked, because it
  // is still the customer's.
  const { isDestinationUnknown } = useFormRules({ ...props, municipalities, isOriginEdited, isDestinationLocked });
  // Clearing the quote also frees the destination, so that another one can be typed. It is offered
  // only if the caller can clear quotes.
  const clear = () => {
    setIsDestinationFree(true);
    onClearQuote?.();
  };
  return (
    <fieldset disabled={busy} aria-label="Datos del envío" className="flex flex-col gap-5">
      <RouteSection
        form={form}
        onChange={onChange}
        list={list}
        busy={busy}
        destination={destination}
        isDestinationLocked={isDestinationLocked}
        isDestinationCityLocked={isDestinationLocked && !isDestinationUnknown}
        isOriginOpen={originEditor.isOpen}
        onEditOrigin={originEditor.toggle}
        onOriginTyped={() => setIsOriginEdited(true)}
        onDestinationTyped={() => setIsDestinationFree(true)}
        onClearQuote={onClearQuote && clear}
      />
      <PackageSection form={form} onChange={onChange} />
      <ValueSection order={order} form={form} deliveryType={deliveryType} busy={busy} onChange={onChange} />
      <OptionsSection form={form} isPaid={!isCartPreview(order) && isOrderPaid(order)} onChange={onChange} />
    </fieldset>
  );
}

/**
 * Opens the fields for the warehouse when it is incomplete. If the page around has its own place to change the
 * warehouse, the button leads there instead.
 */
function useOriginEditor({ form, onEditOrigin, isOriginFixed = false }: ShippingPanelProps) {
  const [isOpen, setIsOpen] = useState(false);
  // The fields open by themselves only if nobody else handles the warehouse and something is
  // missing from it.
  const isNeeded = !(onEditOrigin || isOriginFixed || isOriginComplete(form));
  // This opens the fields but never closes them. Otherwise they would vanish in the middle of
  // typing, as soon as the last missing value was in.
  useEffect(() => {
    if (isNeeded) setIsOpen(true);
  }, [isNeeded]);
  // Without a toggle there is nothing for an edit button to call, so a fixed origin can only be
  // read.
  if (isOriginFixed) return { isOpen: false };
  return { isOpen: isOpen && !onEditOrigin, toggle: onEditOrigin ?? (() => setIsOpen(!isOpen)) };
}
