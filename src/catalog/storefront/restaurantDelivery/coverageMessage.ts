/*
 * Translates the coverage status of a delivery quote into a tone and a Spanish sentence for the
 * guest. A table pairs statuses with a tone and a function, so that a text can include the quote's
 * own figures. The lookup calls that function with the whole quote.
 */
import { formatMoney } from "../../../core/rules/money";
import type { CoverageStatus, DeliveryCoverageQuote } from "../../../restaurant/delivery/deliveryQuote";
import type { StatusTone } from "../../../ui/controls/statusTones";

interface CoverageMessage {
  tone: Extract<StatusTone, "danger" | "warning">;
  text: string;
}

type MessageWriter = (quote: DeliveryCoverageQuote) => string;

/**
 * A status without an entry compiles, because the record is partial, and produces no message. Here
 * "danger" marks places that aren't served or don't match the address, while "warning" marks cases
 * that another attempt, better data or a larger order may change.
 */
const MESSAGES: Partial<Record<CoverageStatus, [tone: CoverageMessage["tone"], write: MessageWriter]>> = {
  outside_coverage: [
    "danger",
    ({ maxCoverageKm }) => `Esta ubicación está fuera de la cobertura configurada (${maxCoverageKm} km estimados).`,
  ],
  excluded_zone: [
    "danger",
    ({ zone }) => `Esta ubicación pertenece a ${zone?.label || "una zona"} donde el restaurante no realiza entregas.`,
  ],
  routing_unavailable: [
    "warning",
    () =>
      "No pudimos validar una ruta real en este momento. No se habilitará el pago con una tarifa aproximada; intenta nuevamente.",
  ],
  address_validation_unavailable: [
    "warning",
    () =>
      "No pudimos comprobar que la dirección coincida con la ubicación. Por seguridad no cobraremos una tarifa hasta validarla.",
  ],
  address_confirmation_required: [
    "warning",
    () => "La dirección es ambigua. Completa barrio, número y ciudad, y vuelve a confirmar la ubicación.",
  ],
  address_location_mismatch: ["danger", describeMismatch],
  location_inaccurate: [
    "warning",
    ({ accuracyMeters }) =>
      `La señal GPS tiene una precisión de aproximadamente ${accuracyMeters} m. Actualiza la ubicación en un lugar con mejor señal para evitar cobrar una distancia incorrecta.`,
  ],
  minimum_order_required: [
    "warning",
    ({ minimumOrder }) => `El pedido mínimo para este domicilio es ${formatMoney(minimumOrder)}.`,
  ],
};

/**
 * MESSAGES refers to this function while the module loads, which works because function
 * declarations are hoisted; a const arrow function down here would fail.
 */
function describeMismatch({ separationMeters }: DeliveryCoverageQuote): string {
  const isKnown = typeof separationMeters === "number";
  // Rounds to the nearest 100 metres, but never below 100: 1,260 becomes 1300, while 30 would
  // round to 0 and is shown as 100.
  const distance = isKnown ? ` (${Math.max(100, Math.round(separationMeters / 100) * 100)} m aprox.)` : "";
  return `La dirección y la ubicación están demasiado separadas${distance}. Corrige la dirección o actualiza el GPS.`;
}

/** Returns why the restaurant can't name a price yet, or doesn't deliver there. Undefined when it delivers. */
export function describeCoverage(quote: DeliveryCoverageQuote): CoverageMessage | undefined {
  // The empty array makes both parts undefined for a status without an entry, instead of failing
  // on the destructuring.
  const [tone, write] = MESSAGES[quote.coverageStatus] ?? [];
  return tone && write && { tone, text: write(quote) };
}
