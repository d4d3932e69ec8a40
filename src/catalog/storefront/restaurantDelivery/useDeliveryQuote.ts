import { useEffect, useEffectEvent, useState } from "react";
import { describeFailure } from "../../../core/backend/refusals";
import { toFields } from "../../../core/rules/cloudValues";
import { toLocalMinute } from "../../../core/rules/dateTexts";
import { toText } from "../../../core/rules/text";
import { toTimestampMs } from "../../../core/rules/timestamps";
import {
  type DeliveryCoverageQuote,
  type DeliveryQuoteInputs,
  type DeliveryQuoteSelection,
  isValidGeoPoint,
  type LocatedGuest,
  normalizeGuestPoint,
  quoteRestaurantDelivery,
} from "../../../restaurant/delivery/deliveryQuote";
import type { RestaurantDeliveryPricing } from "../../../restaurant/settings/deliveryPricing";
import {
  type RestaurantDemandControl,
  validateRestaurantScheduledFor,
} from "../../../restaurant/settings/demandControl";
import type { RestaurantLocation } from "../../../restaurant/settings/location";
import { describeClosedHours, type OrderingHours } from "../../../restaurant/settings/orderingHours";
import { useMinute } from "../../../ui/useMinute";
import { isDeliveryAddress } from "../cart/deliveryReadiness";
import { locateDevice } from "./locateDevice";

export interface DeliveryQuoteProps {
  restaurantLocation: RestaurantLocation;
  pricing: RestaurantDeliveryPricing;
  demandControl: RestaurantDemandControl;
  orderingHours: OrderingHours;
  orderSubtotal: number;
  /** The lines of the cart. */
  items: readonly object[];
  /** True when the cloud calculates binding prices. */
  bindingQuotes: boolean;
  /** What the guest has already entered during this visit. */
  selection: DeliveryQuoteSelection | null;
  onChange: (selection: DeliveryQuoteSelection) => void;
  onRequestGeocode: (request: { address: string }) => Promise<object>;
  onRequestAuthoritativeQuote: (request: DeliveryQuoteInputs) => Promise<DeliveryCoverageQuote>;
}

const MINUTE_MS = 60_000;
const LONGEST_ADDRESS = 240;

type Task = "device" | "address" | "quote";

interface Answers {
  point: LocatedGuest | null;
  address: string;
  addressReference: string;
  timing: "asap" | "scheduled";
  /** The value of the field for date and time. */
  chosenTime: string;
}

/** Holds what a guest enters about their delivery, and the price that follows from it. */
export function useDeliveryQuote(props: DeliveryQuoteProps) {
  const { pricing, demandControl, orderSubtotal, items, bindingQuotes, onChange } = props;
  const [answers, setAnswers] = useState(() => beginAnswers(props.selection));
  const [running, setRunning] = useState<readonly Task[]>([]);
  const [error, setError] = useState("");
  const [binding, setBinding] = useState(() => readBinding(props.selection));
  // Times are checked against the end of the present minute, so that a valid one stays valid until the next check.
  const minute = useMinute();
  const now = minute + MINUTE_MS;
  const answer = (change: Partial<Answers>) => setAnswers((before) => ({ ...before, ...change }));

  const { point, timing } = answers;
  const address = answers.address.trim();
  const addressReference = answers.addressReference.trim();
  const chosenTime = timing === "scheduled" ? answers.chosenTime : "";
  const isAddressReady = isDeliveryAddress(address);
  const isPaused = demandControl.status === "paused";

  const restaurantLocation = props.restaurantLocation;
  const estimate = point
    ? quoteRestaurantDelivery({ restaurantLocation, customerLocation: point, pricing, orderSubtotal })
    : null;
  // A binding price is only valid for the data with which it was requested.
  const inputs = JSON.stringify([point, address, addressReference, chosenTime, orderSubtotal, items]);
  const quote = binding?.inputs === inputs ? binding.quote : estimate;
  const isCovered = quote?.coverageStatus === "covered";
  const isBound = quote?.authoritative === true;
  // The restaurant keeps to a time that it has agreed to, even when that is now closer than the usual minimum.
  const agreedControl = isBound ? { ...demandControl, minimumLeadMinutes: 0 } : demandControl;
  const schedule = validateRestaurantScheduledFor(chosenTime, agreedControl, now);
  const { scheduledFor } = schedule;
  const closedNow = describeClosedHours(props.orderingHours, { now: minute });
  const closedThen = describeClosedHours(props.orderingHours, { now: minute, scheduledFor });
  const isTimingReady = closedThen === "" && (timing === "asap" || (chosenTime !== "" && schedule.valid));
  const selection: DeliveryQuoteSelection = {
    customerLocation: point,
    address,
    addressReference,
    scheduledFor,
    quote,
    quotedFor: inputs,
    ready: pricing.enabled && isCovered && isAddressReady && !isPaused && isTimingReady && (isBound || !bindingQuotes),
  };
  const report = JSON.stringify(selection);
  const tell = useEffectEvent((news: string) => onChange(JSON.parse(news)));
  useEffect(() => tell(report), [report]);
  useEffect(() => {
    const leftMs = getTimeLeft(binding?.quote);
    // On a device whose clock is ahead, a new price seems to have expired. Then only the cloud decides when it does.
    if (leftMs <= 0) return;
    const end = setTimeout(() => setBinding(undefined), leftMs);
    return () => clearTimeout(end);
  }, [binding]);

  /** Runs a task, but never twice at the same time. Its error is shown until the next task begins. */
  async function run(task: Task, work: () => Promise<void>, failureText: string): Promise<void> {
    if (running.includes(task)) return;
    setRunning((before) => [...before, task]);
    setError("");
    try {
      await work();
    } catch (failure) {
      setError(describeFailure(failure, failureText));
    }
    setRunning((before) => before.filter((other) => other !== task));
  }

  async function confirmPrice(): Promise<void> {
    if (!point || !isAddressReady || isPaused || !isTimingReady) return;
    const request = { customerLocation: point, address, addressReference, scheduledFor, items };
    const ask = async () => {
      const confirmed = await props.onRequestAuthoritativeQuote(request);
      if (!confirmed?.coverageStatus) throw new Error("No recibimos una tarifa válida. Intenta nuevamente.");
      setBinding({ quote: confirmed, inputs });
    };
    await run("quote", ask, "No fue posible validar el precio final del domicilio.");
  }

  // If the guest had confirmed a price that has expired since, a new one is requested without asking them again.
  const askAgain = useEffectEvent(() => {
    if (bindingQuotes && isPriceOver(props.selection)) void confirmPrice();
  });
  useEffect(() => askAgain(), []);

  return {
    ...answers,
    quote,
    error,
    schedule,
    closedNow,
    closedThen,
    now,
    isPaused,
    isAddressReady,
    answer,
    isRunning: (task: Task) => running.includes(task),
    canConfirm: bindingQuotes && !isBound && isAddressReady && !closedThen && (isCovered || mayHelpToAskAgain(quote)),
    locateDevice: () =>
      run("device", async () => answer({ point: { ...(await locateDevice()), isFromAddress: false } }), ""),
    locateAddress: () =>
      run(
        "address",
        async () => {
          const { location, formattedAddress, partialMatch } = toFields(await props.onRequestGeocode({ address }));
          const found = normalizeGuestPoint(location);
          if (!isValidGeoPoint(found)) throw new Error("No encontramos coordenadas confiables para esa dirección.");
          answer({ point: { ...found, accuracyMeters: 0, isFromAddress: true } });
          if (partialMatch) {
            throw new Error(
              "La dirección tuvo una coincidencia parcial. Corrige el pin o completa la nomenclatura antes de confirmar.",
            );
          }
          const foundAddress = toText(formattedAddress).slice(0, LONGEST_ADDRESS);
          // The address that was found is ignored if the guest has changed the text meanwhile.
          setAnswers((now) =>
            now.address.trim() === address && foundAddress ? { ...now, address: foundAddress } : now,
          );
        },
        "No fue posible ubicar esa dirección.",
      ),
    confirmPrice,
  };
}

export type DeliveryQuoteState = ReturnType<typeof useDeliveryQuote>;

/** Returns true when the map service didn't answer, because it may do so the next time. */
const mayHelpToAskAgain = (quote: DeliveryCoverageQuote | null) =>
  quote?.coverageStatus === "routing_unavailable" || quote?.coverageStatus === "address_validation_unavailable";

interface BindingQuote {
  quote: DeliveryCoverageQuote;
  inputs: string;
}

/**
 * Restores the price for a guest who returns to the cart. If an answer was lost and the order is sent again, only the
 * same price makes it the same order.
 */
function readBinding(selection: DeliveryQuoteSelection | null): BindingQuote | undefined {
  const quote = selection?.quote;
  if (!quote?.authoritative || getTimeLeft(quote) <= 0) return undefined;
  return { quote, inputs: selection?.quotedFor ?? "" };
}

/**
 * Returns true if the price has expired. It may also be missing, because expired prices are removed when the selection
 * is stored.
 */
function isPriceOver(selection: DeliveryQuoteSelection | null): boolean {
  if (!selection?.customerLocation) return false;
  const { quote } = selection;
  return !quote || (quote.authoritative && getTimeLeft(quote) <= 0);
}

const getTimeLeft = (quote: DeliveryCoverageQuote | undefined) => (toTimestampMs(quote?.expiresAt) ?? 0) - Date.now();

/** Restores what the guest has entered before, such as their address. */
function beginAnswers(selection: DeliveryQuoteSelection | null): Answers {
  const { customerLocation: point = null, address = "", addressReference = "", scheduledFor = "" } = selection ?? {};
  const timing = scheduledFor ? "scheduled" : "asap";
  return { point, address, addressReference, timing, chosenTime: scheduledFor && toLocalMinute(scheduledFor) };
}
