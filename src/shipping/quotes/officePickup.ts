import { type Fields, toCompactKey, toFields } from "../../core/rules/cloudValues";
import { digitsOnly, firstText, sanitizePlainText, toText } from "../../core/rules/text";

/** Pickup at an office isn't offered, because no carrier confirms it yet. */
export const isOfficePickupEnabled: boolean = false;

/** Returns the delivery type that is possible here, whatever the form contains. */
export function getOfferedDeliveryType(deliveryType: string): "address" | "office" {
  return isOfficePickupEnabled && deliveryType === "office" ? "office" : "address";
}

/** The carriers whose offices 99Envios knows. */
const officePickupCarriers = ["interrapidisimo", "coordinadora"] as const;

type OfficePickupCarrier = (typeof officePickupCarriers)[number];

/** The office where the buyer picks up the parcel. */
export interface OfficePickupSelection {
  schemaVersion: 1;
  status: "selected";
  carrier: OfficePickupCarrier;
  officeId: string;
  operationalCode: string;
  name: string;
  address: string;
  cityDane: string;
  source: string;
  eligibility: "confirmed" | "unconfirmed";
  quoteId: string;
  selectedAt: string;
}

/** The known offices of a carrier in a city. */
export interface OfficePickupState {
  /** The state: "idle", "loading", "selected", "failed_safe", or the one that the carrier answered. */
  status: string;
  offices: readonly Fields[];
  message?: string;
}

export const noOffices: OfficePickupState = { status: "idle", offices: [] };

/** Returns null for an office whose data wouldn't let the carrier find it again. */
function normalizeOfficePickupSelection(
  office: Fields,
  context: { carrier?: unknown; cityDane?: unknown; quoteId?: unknown } = {},
): OfficePickupSelection | null {
  const carrier = normalizeOfficePickupCarrier(office.carrier || context.carrier);
  const officeId = sanitizePlainText(office.officeId || office.id, 100);
  const operationalCode = sanitizePlainText(office.operationalCode, 100);
  const cityDane = digitsOnly(sanitizePlainText(office.cityDane || context.cityDane, 12));
  if (!carrier || !officeId || !operationalCode || cityDane.length !== 8) return null;
  return {
    schemaVersion: 1,
    status: "selected",
    carrier,
    officeId,
    operationalCode,
    name: sanitizePlainText(office.name, 120),
    address: sanitizePlainText(office.address, 180),
    cityDane,
    source: sanitizePlainText(office.source, 40) || "99envios",
    eligibility: office.pickupEnabled === true ? "confirmed" : "unconfirmed",
    quoteId: sanitizePlainText(office.quoteId || context.quoteId, 120),
    selectedAt: sanitizePlainText(office.selectedAt, 40) || new Date().toISOString(),
  };
}

export function normalizeOfficePickupCarrier(name: unknown): OfficePickupCarrier | "" {
  const key = toCompactKey(sanitizePlainText(name, 100));
  return officePickupCarriers.find((carrier) => key.includes(carrier)) ?? "";
}

/** Returns what is needed to look up the offices for a quote. */
export function describeOfficePickupPlace(form: unknown, quote: unknown) {
  const { carrierName, transportadora, quoteRequest, quoteId, providerQuoteId } = toFields(quote);
  const { destino } = toFields(quoteRequest);
  return {
    carrier: firstText(carrierName, toFields(transportadora).nombre),
    cityDane: firstText(toFields(form).destinoCodigo, toFields(destino).codigo),
    quoteId: firstText(quoteId, providerQuoteId),
  };
}

interface QuoteWithOffices<Form> {
  form: Form;
  quoteSnapshot: Fields | null;
  officePickupState: OfficePickupState;
}

/** Returns the changes for choosing this office, or undefined when the carrier can't keep the parcel there. */
export function choosePickupOffice<Form extends object>(quote: QuoteWithOffices<Form>, office: Fields) {
  const { form, quoteSnapshot, officePickupState } = quote;
  if (!quoteSnapshot || office.pickupEnabled !== true) return undefined;
  const officePickup = normalizeOfficePickupSelection(office, describeOfficePickupPlace(form, quoteSnapshot));
  return (
    officePickup && {
      form: { ...form, officePickup },
      quoteSnapshot: { ...quoteSnapshot, officePickup },
      officePickupState: { ...officePickupState, status: "selected" },
      errorMessage: "",
    }
  );
}

const NOT_OFFERED = "La seleccion automatica de oficina aun no esta habilitada para esta transportadora.";
const statusMessages = new Map([
  ["contract_pending", NOT_OFFERED],
  ["provider_contract_unavailable", NOT_OFFERED],
  ["no_offices", "No hay oficinas habilitadas para reclamar en esta ciudad."],
  ["carrier_not_supported", "Esta transportadora no admite reclamo en oficina desde Quorvi."],
  ["feature_disabled", "Reclamo en oficina esta protegido y desactivado temporalmente."],
]);

/** Returns an empty text for states that need no message. */
export function getOfficePickupStatusMessage(status: unknown): string {
  return statusMessages.get(toText(status)) ?? "";
}
