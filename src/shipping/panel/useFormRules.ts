/*
 * Derives from the form, in each render, which values need correcting, and writes the corrections
 * through `onChange` in effects. The delivery type and the insurance are handled directly, while
 * the origin and the destination share `useMissingCode`, which looks a city up in the list. The
 * effects run again only when their derived conditions change, not after each edit.
 */
import { useEffect, useEffectEvent, useMemo } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { type DaneMunicipality, findDaneMunicipality } from "../places/municipalities";
import { getOfferedDeliveryType } from "../quotes/officePickup";
import { readFormPlace, writeFormPlace } from "./formPlaces";
import type { ShippingPanelProps } from "./shippingPanelProps";

interface FormRulesProps extends ShippingPanelProps {
  municipalities: readonly DaneMunicipality[];
  isOriginEdited: boolean;
  isDestinationLocked: boolean;
}

/**
 * Corrects the form by itself: it adds missing codes of municipalities, and changes options that don't go together.
 * Also tells whether the customer's city is unknown to the carriers.
 */
export function useFormRules(props: FormRulesProps): { isDestinationUnknown: boolean } {
  const { form, order, onChange, readOnlyGuide = false } = props;
  // Lets the effects call the latest `onChange` without depending on it. Otherwise a parent that
  // passes a new function in each render would run them each time.
  const change = useEffectEvent(onChange);

  // A read-only guide keeps its type even if it is no longer offered: `isOffered` is then true,
  // and nothing is written.
  const deliveryType = readOnlyGuide ? form.deliveryType : getOfferedDeliveryType(form.deliveryType);
  const isOffered = form.deliveryType === deliveryType;
  useEffect(() => {
    if (!isOffered) change("deliveryType", deliveryType);
  }, [isOffered, deliveryType]);

  // Either insurance without `aplicaContrapago` clears both.
  const isInsuredForNothing = !form.aplicaContrapago && (form.seguro99 || form.seguro99plus);
  useEffect(() => {
    if (!isInsuredForNothing) return;
    change("seguro99", false);
    change("seguro99plus", false);
  }, [isInsuredForNothing]);

  // A city that the person has cleared isn't filled in again.
  const origin = readFormPlace(form, "origen");
  // The order's `shippingOrigin` comes before the origin within `shipping`. City and department
  // are searched separately, so each may come from a different record.
  const orderOrigins = [toFields(order.shippingOrigin), toFields(toFields(order.shipping).origin)];
  useMissingCode(props, "origen", {
    isWanted: !props.isOriginEdited && !origin.code,
    city: firstText(origin.city, ...orderOrigins.map(({ city }) => city)),
    department: firstText(origin.department, ...orderOrigins.map(({ department }) => department)),
  });

  const destination = readFormPlace(form, "destino");
  const customer = toFields(order.customerSnapshot);
  const isDestinationUnknown = useMissingCode(props, "destino", {
    isWanted: props.isDestinationLocked && !destination.code,
    city: firstText(destination.city, customer.city, toFields(order.shipping).city),
    department: firstText(destination.department, customer.department),
  });
  return { isDestinationUnknown };
}

interface WantedPlace {
  /**
   * When false, nothing is looked up, and the place isn't reported as unknown.
   */
  isWanted: boolean;
  city: string;
  department: string;
}

/** Adds the code of the municipality, and returns true when the list has no such place. */
function useMissingCode(
  { municipalities, onChange }: FormRulesProps,
  end: "origen" | "destino",
  { isWanted, city, department }: WantedPlace,
): boolean {
  // Writes the names from the list along with the code, replacing the spelling that was in the
  // form.
  const write = useEffectEvent(({ city, department, value, label }: DaneMunicipality) =>
    writeFormPlace(end, { city, department, code: value, label }, onChange),
  );
  const found = useMemo(
    () => (isWanted && city ? findDaneMunicipality(municipalities, { city, department }) : null),
    [municipalities, isWanted, city, department],
  );
  useEffect(() => {
    if (found) write(found);
  }, [found]);
  // An empty list proves nothing, so the result stays false until there are municipalities. After
  // that, a wanted place with an empty city counts as unknown too.
  return isWanted && municipalities.length > 0 && !found;
}
