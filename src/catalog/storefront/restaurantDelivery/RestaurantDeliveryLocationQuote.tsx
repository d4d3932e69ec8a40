/*
 * Shows the form in which a guest gets a delivery price. `useDeliveryQuote` holds the answers, the
 * point, the quote and the running requests, and the components here only draw that state and
 * report changes through `answer` or one of its actions. A point comes from the device or from the
 * typed address. Once there is one, the guest can add a reference and, when the state allows it,
 * ask for the final price. The quote on show may be an estimate or a confirmed price, and its
 * texts differ accordingly.
 */
import { LocateFixed, MapPin } from "lucide-react";
import { createDateStyle, toLocalMinute } from "../../../core/rules/dateTexts";
import { formatMoney } from "../../../core/rules/money";
import { toTimestampMs } from "../../../core/rules/timestamps";
import type { DeliveryCoverageQuote } from "../../../restaurant/delivery/deliveryQuote";
import { demandStatusLabels, type RestaurantDemandControl } from "../../../restaurant/settings/demandControl";
import { buildMapSearchUrl } from "../../../restaurant/settings/location";
import { AmountLine } from "../../../ui/AmountLine";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviDateTimeField, QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { STATUS_TONES } from "../../../ui/controls/statusTones";
import { storefrontAccentButtonStyle } from "../merchandising/accentButtonStyle";
import { describeCoverage } from "./coverageMessage";
import { type DeliveryQuoteProps, type DeliveryQuoteState, useDeliveryQuote } from "./useDeliveryQuote";

/** Asks a restaurant's guest where and when they want their order, and shows the price of the delivery. */
export function RestaurantDeliveryLocationQuote(props: DeliveryQuoteProps) {
  // The hook has to run before the early return below, because React needs the same hooks in the
  // same order on each render.
  const state = useDeliveryQuote(props);
  if (!props.pricing.enabled) return null;
  const { point, quote, error } = state;
  return (
    <section aria-label="Cotizar domicilio" className="flex flex-col gap-3 rounded-card border border-line p-3">
      <div>
        <h3 className="font-semibold">Calcula tu domicilio</h3>
        <p className="text-muted text-small">
          Usaremos tu ubicación una sola vez para estimar la distancia. No se guarda hasta que decidas crear el pedido.
        </p>
      </div>
      <Demand {...props.demandControl} closedNow={state.closedNow} />
      {props.demandControl.scheduledOrderingEnabled && <Timing state={state} control={props.demandControl} />}
      <QuorviPrimaryButton
        icon={LocateFixed}
        style={storefrontAccentButtonStyle}
        loading={state.isRunning("device")}
        onClick={state.locateDevice}
      >
        {describeLocating(state)}
      </QuorviPrimaryButton>
      {error && (
        <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad text-small">
          {error}
        </p>
      )}
      {quote && <Coverage quote={quote} />}
      <Address state={state} />
      {point && <Place state={state} point={point} />}
    </section>
  );
}

/**
 * The running request is checked first, since a guest who updates the location already has a point
 * and would otherwise see no progress.
 */
function describeLocating({ isRunning, point }: DeliveryQuoteState): string {
  if (isRunning("device")) return "Obteniendo ubicación…";
  return point ? "Actualizar ubicación y precio" : "Permitir ubicación y calcular";
}

interface DemandProps extends RestaurantDemandControl {
  /** Says when the restaurant opens again. Empty while it is open. */
  closedNow: string;
}

function Demand({ status, pauseMessage, promisedPrepMinutes, closedNow }: DemandProps) {
  // A pause wins over closing hours, because the restaurant's own message says more. When closed,
  // the preparation time is left out, as nothing is being prepared now.
  if (closedNow && status !== "paused") {
    return (
      <p className="flex items-center justify-between gap-2 text-small">
        {closedNow}
        <QuorviStatusBadge label="Cerrado" tone="danger" className="shrink-0" />
      </p>
    );
  }
  // The lookup is indexed by the status, so a new status without a tone fails to compile.
  const tone = ({ open: "success", busy: "warning", paused: "danger" } as const)[status];
  return (
    <p className="flex items-center justify-between gap-2 text-small">
      {status === "paused" ? pauseMessage : `Preparación estimada: ${promisedPrepMinutes} min`}
      <QuorviStatusBadge label={demandStatusLabels[status]} tone={tone} className="shrink-0" />
    </p>
  );
}

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

/**
 * Rounds up to a full slot, because the field counts its steps from the earliest time. From 12:46 on it would offer
 * 13:16.
 */
function findNextSlot(moment: number, slotMinutes: number): number {
  // `getTimezoneOffset` is UTC minus local time, so it is 300 minutes at UTC-5.
  const [slotMs, offsetMs] = [slotMinutes * MINUTE_MS, new Date(moment).getTimezoneOffset() * MINUTE_MS];
  // Subtracting the offset makes the slots count from local midnight and not from that of UTC;
  // adding it back returns a real timestamp. With slots of two hours at UTC-5, 13:10 becomes
  // 14:00, while rounding in UTC would give 15:00. A moment that is already on a slot stays.
  return Math.ceil((moment - offsetMs) / slotMs) * slotMs + offsetMs;
}

/**
 * Choosing "asap" also clears the chosen time, so that no old time stays behind in the answers.
 * The earliest time is the lead time from now, rounded up: at 12:10 with 30 minutes of lead and
 * slots of 15, it is 12:45. The step is multiplied by 60 because date and time inputs count it in
 * seconds. An invalid schedule is reported before closed hours, which are mentioned only once a
 * time has been chosen.
 */
function Timing({ state, control }: { state: DeliveryQuoteState; control: RestaurantDemandControl }) {
  const { timing, chosenTime, schedule, closedThen, now, answer } = state;
  const { minimumLeadMinutes, maximumAdvanceDays, slotMinutes } = control;
  return (
    <>
      <QuorviSegmentedControl
        label="¿Cuándo quieres recibirlo?"
        value={timing}
        options={[
          { value: "asap", label: "Lo antes posible" },
          { value: "scheduled", label: "Programar" },
        ]}
        onChange={(choice) => answer(choice === "asap" ? { timing: "asap", chosenTime: "" } : { timing: "scheduled" })}
      />
      {timing === "scheduled" && (
        <QuorviDateTimeField
          id="restaurant-delivery-scheduled-for"
          label="Fecha y hora"
          value={chosenTime}
          min={toLocalMinute(findNextSlot(now + minimumLeadMinutes * MINUTE_MS, slotMinutes))}
          max={toLocalMinute(now + maximumAdvanceDays * DAY_MS)}
          step={slotMinutes * 60}
          hint={chosenTime ? undefined : "Selecciona la hora para habilitar la cotización."}
          error={
            schedule.valid
              ? chosenTime && closedThen
              : `Elige una hora entre ${minimumLeadMinutes} minutos y ${maximumAdvanceDays} días desde ahora.`
          }
          onChange={({ target }) => answer({ chosenTime: target.value })}
        />
      )}
    </>
  );
}

const clockStyle = createDateStyle({ hour: "2-digit", minute: "2-digit" });

/**
 * Shows one of three things: a message if `describeCoverage` has one, nothing if the place isn't
 * confirmed as covered, or else the list of amounts.
 */
function Coverage({ quote }: { quote: DeliveryCoverageQuote }) {
  const message = describeCoverage(quote);
  if (message) {
    return (
      <p role="status" className={`rounded-control px-3 py-2 text-small ${STATUS_TONES[message.tone]}`}>
        {message.text}
      </p>
    );
  }
  if (quote.coverageStatus !== "covered") return null;
  // The defaults let the lines below work with plain numbers. A surcharge that is absent counts as
  // 0, and its line is left out.
  const { authoritative, estimatedRouteKm = 0, estimatedMinutes, zoneSurcharge = 0, zone, freeDelivery } = quote;
  // If no usable time comes out of this, the note says "pronto" instead of a clock time.
  const expiresAt = toTimestampMs(quote.expiresAt);
  // The abbreviation "p. m." ends with a full stop, and the sentence has its own.
  const expiry = expiresAt ? clockStyle.format(expiresAt).replace(/\.$/, "") : "pronto";
  // `authoritative` separates a confirmed price from an estimate. It switches this note and the
  // labels of distance, delivery and total together, so that an estimate isn't presented as the
  // amount to pay. The travel time appears only with a confirmed price, and the total falls back
  // to the estimated one when there is no final total.
  const note = authoritative
    ? `Tarifa firmada por Quorvi con ruta real. Vence ${expiry}.`
    : "Estimación preliminar. Confirma la dirección para calcular la ruta real y el valor cobrable.";
  return (
    <div role="status" className="flex flex-col gap-1 rounded-control bg-surface-2 px-3 py-2">
      <p className="font-semibold text-good">Sí llegamos a tu ubicación</p>
      <AmountLine label={authoritative ? "Ruta por calles" : "Distancia estimada"}>
        {estimatedRouteKm.toLocaleString("es-CO", { minimumFractionDigits: 1, maximumFractionDigits: 1 })} km
      </AmountLine>
      {authoritative && estimatedMinutes && estimatedMinutes.max > 0 && (
        <AmountLine label="Tiempo estimado">
          {estimatedMinutes.min}–{estimatedMinutes.max} min
        </AmountLine>
      )}
      {zoneSurcharge > 0 && (
        <AmountLine label={`Recargo de ${zone?.label || "zona"}`}>{formatMoney(zoneSurcharge)}</AmountLine>
      )}
      <AmountLine label={authoritative ? "Domicilio" : "Domicilio estimado"}>
        {freeDelivery ? "Gratis" : formatMoney(quote.deliveryFee)}
      </AmountLine>
      <AmountLine label={authoritative ? "Total confirmado" : "Total estimado"} className="font-semibold">
        {formatMoney(quote.total ?? quote.estimatedTotal)}
      </AmountLine>
      <p className="text-muted text-small">{note}</p>
    </div>
  );
}

/**
 * Lets the guest type an address and look up its position, as an alternative to the device's
 * location. The error waits until something has been typed, so an untouched field isn't marked as
 * wrong, while the button stays disabled until the address is ready.
 */
function Address({ state }: { state: DeliveryQuoteState }) {
  const { address, isAddressReady, answer } = state;
  // Requests are told apart by name, so looking up the address doesn't make the buttons for the
  // device or the price show progress.
  const isLocating = state.isRunning("address");
  return (
    <>
      <QuorviTextField
        id="restaurant-delivery-address"
        label="Dirección exacta / nomenclatura"
        placeholder="Ej. Calle 10 # 20-30, apto 301"
        autoComplete="street-address"
        maxLength={240}
        value={address}
        error={address !== "" && !isAddressReady && "Escribe una dirección suficientemente precisa."}
        onChange={({ target }) => answer({ address: target.value })}
      />
      <QuorviSecondaryButton
        icon={MapPin}
        disabled={!isAddressReady}
        loading={isLocating}
        onClick={state.locateAddress}
      >
        {isLocating ? "Ubicando dirección…" : "Ubicar esta dirección"}
      </QuorviSecondaryButton>
    </>
  );
}

interface PlaceProps {
  state: DeliveryQuoteState;
  /**
   * The parent renders `Place` only when there is a point, so the type rules out null and the
   * component needs no check.
   */
  point: NonNullable<DeliveryQuoteState["point"]>;
}

function Place({ state, point }: PlaceProps) {
  const { latitude, longitude, accuracyMeters, isFromAddress } = point;
  // An accuracy of 0 or less is left out, and others are rounded to whole metres: 12.6 is shown as
  // 13 m. It appears only for a device's position, because one obtained from an address gets a
  // text of its own.
  const accuracy = accuracyMeters > 0 ? ` · precisión ${Math.round(accuracyMeters)} m` : "";
  // The confirm button also stays while its request runs, even if `canConfirm` is false by then.
  // Otherwise it could vanish before it shows any progress.
  const isAsking = state.isRunning("quote");
  return (
    <>
      <p className="flex flex-wrap items-center justify-between gap-x-3 text-small">
        {isFromAddress ? "Ubicación obtenida desde la dirección" : `Ubicación GPS${accuracy}`}
        <a
          href={buildMapSearchUrl(`${latitude},${longitude}`)}
          target="_blank"
          rel="noopener noreferrer"
          className="inline-flex min-h-11 items-center font-semibold underline underline-offset-4"
        >
          Ver ubicación en el mapa
        </a>
      </p>
      <QuorviTextField
        id="restaurant-delivery-reference"
        label="Referencia para encontrar el lugar"
        placeholder="Ej. Portería azul, local junto al parque"
        maxLength={160}
        value={state.addressReference}
        onChange={({ target }) => state.answer({ addressReference: target.value })}
      />
      <p className="text-muted text-small">
        Quorvi comprobará que la dirección coincida con esta ubicación antes de calcular la tarifa final. Las
        coordenadas se guardan únicamente al crear el pedido.
      </p>
      {(state.canConfirm || isAsking) && (
        <QuorviPrimaryButton style={storefrontAccentButtonStyle} loading={isAsking} onClick={state.confirmPrice}>
          {isAsking ? "Validando ruta y precio…" : "Confirmar ruta y precio final"}
        </QuorviPrimaryButton>
      )}
    </>
  );
}
