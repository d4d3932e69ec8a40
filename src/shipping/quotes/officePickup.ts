import { type Fields, toCompactKey, toFields } from "../../core/rules/cloudValues";
import { digitsOnly, firstText, sanitizePlainText, toText } from "../../core/rules/text";

/** No carrier confirms pickups in its offices yet: nobody is offered one. */
export const isOfficePickupEnabled: boolean = false;

/** How a parcel can be delivered that is prepared here, whatever its form says. */
export function getOfferedDeliveryType(deliveryType: string): "address" | "office" {
  return isOfficePickupEnabled && deliveryType === "office" ? "office" : "address";
}

/** Where 99Envios knows offices at all. */
const officePickupCarriers = ["interrapidisimo", "coordinadora"] as const;

type OfficePickupCarrier = (typeof officePickupCarriers)[number];

/** The office in which the buyer fetches the parcel. */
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

/** The offices of a carrier in a city, as far as they are known. */
export interface OfficePickupState {
  /** "idle", "loading", "selected", "failed_safe", or what the carrier answered. */
  status: string;
  offices: readonly Fields[];
  message?: string;
}

export const noOffices: OfficePickupState = { status: "idle", offices: [] };

/** Null for an office that the carrier couldn't find again. */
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

/** What the offices of a quote are looked up by. */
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

/** What changes when the buyer is to fetch the parcel in this office; nothing where the carrier can't keep it there. */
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

/** Empty where the state needs no words. */
export function getOfficePickupStatusMessage(status: unknown): string {
  return statusMessages.get(toText(status)) ?? "";
}
