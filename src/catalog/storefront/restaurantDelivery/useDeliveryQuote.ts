import { useEffect, useEffectEvent, useState } from "react";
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
  /** The cloud gives prices that may be charged. */
  bindingQuotes: boolean;
  /** What was told here before, in this visit. */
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
  /** As the field for date and time has it. */
  chosenTime: string;
}

/** What a guest answers about their delivery, and what it costs by that. */
export function useDeliveryQuote(props: DeliveryQuoteProps) {
  const { pricing, demandControl, orderSubtotal, items, bindingQuotes, onChange } = props;
  const [answers, setAnswers] = useState(() => beginAnswers(props.selection));
  const [running, setRunning] = useState<readonly Task[]>([]);
  const [error, setError] = useState("");
  const [binding, setBinding] = useState(() => readBinding(props.selection));
  // What can be had at the minute's end can be had until then.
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
  // A binding price holds for what it was asked for, and for nothing else.
  const inputs = JSON.stringify([point, address, addressReference, chosenTime, orderSubtotal, items]);
  const quote = binding?.inputs === inputs ? binding.quote : estimate;
  const isCovered = quote?.coverageStatus === "covered";
  const isBound = quote?.authoritative === true;
  // The restaurant stands by the time that it has agreed to, too, though that comes nearer.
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
    // On a device whose clock is ahead a new price seems to be over: there the cloud alone tells when it is.
    if (leftMs <= 0) return;
    const end = setTimeout(() => setBinding(undefined), leftMs);
    return () => clearTimeout(end);
  }, [binding]);

  /** Each of them once at a time. What goes wrong is read until the next one begins. */
  async function run(task: Task, work: () => Promise<void>, failureText: string): Promise<void> {
    if (running.includes(task)) return;
    setRunning((before) => [...before, task]);
    setError("");
    try {
      await work();
    } catch (failure) {
      setError(toText((failure as Partial<Error>).message) || failureText);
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

  // Whoever had confirmed it, and comes back too late, has nothing to say again.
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
          // Whoever wrote on meanwhile knows better.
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

/** The restaurant's map said nothing, and may answer the next time. */
const mayHelpToAskAgain = (quote: DeliveryCoverageQuote | null) =>
  quote?.coverageStatus === "routing_unavailable" || quote?.coverageStatus === "address_validation_unavailable";

interface BindingQuote {
  quote: DeliveryCoverageQuote;
  inputs: string;
}

/**
 * Whoever goes back to the cart has their price still. An order that is sent again, since its answer was lost, is the same one only
 * with the same price.
 */
function readBinding(selection: DeliveryQuoteSelection | null): BindingQuote | undefined {
  const quote = selection?.quote;
  if (!quote?.authoritative || getTimeLeft(quote) <= 0) return undefined;
  return { quote, inputs: selection?.quotedFor ?? "" };
}

/** Whoever keeps a selection takes a price out of it that is over. */
function isPriceOver(selection: DeliveryQuoteSelection | null): boolean {
  if (!selection?.customerLocation) return false;
  const { quote } = selection;
  return !quote || (quote.authoritative && getTimeLeft(quote) <= 0);
}

const getTimeLeft = (quote: DeliveryCoverageQuote | undefined) => (toTimestampMs(quote?.expiresAt) ?? 0) - Date.now();

/** Somebody who goes back to the cart doesn't have to say again where they live. */
function beginAnswers(selection: DeliveryQuoteSelection | null): Answers {
  const { customerLocation: point = null, address = "", addressReference = "", scheduledFor = "" } = selection ?? {};
  const timing = scheduledFor ? "scheduled" : "asap";
  return { point, address, addressReference, timing, chosenTime: scheduledFor && toLocalMinute(scheduledFor) };
}
