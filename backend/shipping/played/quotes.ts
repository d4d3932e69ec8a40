/*
 * Answers a quote request as the simulated carriers would. The request's Spanish fields become a
 * Parcel, which is checked before anything is priced, so a bad request ends in a refusal rather
 * than in partial quotes. Then each carrier of the tariff table prices it or drops out, which
 * means that the list can be empty without an error.
 */
import { toFields } from "../../../src/core/rules/cloudValues";
import { drawRandomCharacters } from "../../../src/core/rules/codes";
import { envios99QuoteMaxAgeMs } from "../../../src/shipping/quoteExpiry";
import type { PlainRecord } from "../../firestore/values";
import { readNumber, readText } from "../../plainData";
import type { CarrierQuote, ParcelQuotes } from "../../services/carriers";
import { refuseAsCarrier } from "../refusals";
import { carriers, type Parcel, priceParcel } from "./tariffs";

/**
 * Returns what the carriers ask for a parcel. `silentCarriers` don't answer: tests choose them, as
 * `../functions/shipping.ts` describes.
 */
export function quoteParcel(quoteRequest: PlainRecord, silentCarriers: readonly string[]): ParcelQuotes {
  const parcel = readParcel(quoteRequest);
  // Calculated once, like the reference below, so that all quotes of one answer expire together
  // and their ids differ only in the carrier's key at the end.
  const expiresAt = new Date(Date.now() + envios99QuoteMaxAgeMs).toISOString();
  const reference = `COT-${drawRandomCharacters(8).toUpperCase()}`;
  const quotes = carriers.flatMap((carrier) => {
    const price = silentCarriers.includes(carrier.key) ? undefined : priceParcel(carrier, parcel);
    // An empty array makes flatMap leave the carrier out, whether it is silent or its weight limit
    // is exceeded. A box of 60 × 50 × 50 cm counts as 60 kg: Servientrega, with a limit of 50,
    // drops out, while Interrapidisimo takes exactly 60.
    if (!price) return [];
    const quote: CarrierQuote = {
      id: `${reference}-${carrier.key}`,
      serviceName: "Mensajeria",
      carrierName: carrier.name,
      transportadora: { pais: "colombia", nombre: carrier.key },
      estimatedPrice: price.breakdown.total,
      priceBreakdown: price.breakdown,
      estimatedDelivery: price.delivery,
      effectiveness: carrier.effectiveness,
      expiresAt,
    };
    return quote;
  });
  return {
    mode: "real-backend",
    realRequest: true,
    dryRun: false,
    rawProviderRef: reference,
    request: quoteRequest,
    quotes,
  };
}

function readParcel(request: PlainRecord): Parcel {
  const readCode = (place: "origen" | "destino") => readText(toFields(request[place]), "codigo");
  // Collection needs a literal true, whereas the insurance flags only need to be truthy. If both
  // are set, the plus insurance wins.
  const parcel: Parcel = {
    originCode: readCode("origen"),
    destinationCode: readCode("destino"),
    kg: readNumber(request, "peso"),
    length: readNumber(request, "largo"),
    width: readNumber(request, "ancho"),
    height: readNumber(request, "alto"),
    declaredValue: readNumber(request, "valorDeclarado"),
    isCollected: request.AplicaContrapago === true,
    insurance: request.seguro99plus ? "plus" : request.seguro99 ? "basic" : "none",
  };
  checkParcel(parcel);
  return parcel;
}

/**
 * Throws at the first problem, so the shop sees one message at a time. The tariffs compare the
 * leading digits of both codes, hence the strict form: 11001000 passes, but the shorter 11001 is
 * refused.
 */
function checkParcel({ originCode, destinationCode, kg, length, width, height, declaredValue }: Parcel): void {
  if (!/^\d{8}$/.test(originCode)) throw refuseAsCarrier("La ciudad de origen no tiene un código DANE válido.");
  if (!/^\d{8}$/.test(destinationCode)) throw refuseAsCarrier("La ciudad de destino no tiene un código DANE válido.");
  if ([kg, length, width, height].some((measure) => measure <= 0)) {
    throw refuseAsCarrier("El peso y las medidas del paquete deben ser mayores que cero.");
  }
  if (declaredValue <= 0) throw refuseAsCarrier("El valor declarado debe ser mayor que cero.");
}
