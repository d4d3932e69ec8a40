/*
 * Draws one party, booked or on the waitlist, as a list item with its time, size, delay, status,
 * phone links and next steps. The possible steps come from `getGuestFlowNextStatuses` and are
 * split by `isRare` into plain buttons and a menu. Both lead through the same `moveOn`, which
 * hands seating to the parent and other steps to `flow`. The card has no state of its own, and
 * while `flow.isBusy` is true its steps are disabled.
 */
import { Armchair, Ban, type LucideIcon, MessageCircle, Phone, UserX } from "lucide-react";
import { buildSafeWhatsAppUrl } from "../../core/rules/whatsApp";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import type { StatusTone } from "../../ui/controls/statusTones";
import { ActionsMenu } from "../../ui/menu/ActionsMenu";
import {
  type GuestFlowEntry,
  type GuestFlowStatus,
  getGuestFlowNextStatuses,
  guestFlowStatusLabels,
} from "../guest/guestFlow";
import { describeClock, describeReservedTime, type GuestsShown } from "./guestDays";
import type { GuestFlow } from "./guestFlowActions";

/**
 * What a button does, not what a status is called: the badge takes its text from
 * `guestFlowStatusLabels`. The Record type demands a label for a status that is added.
 */
const ACTION_LABELS: Record<GuestFlowStatus, string> = {
  booked: "Reservar",
  waiting: "Poner en espera",
  confirmed: "Confirmar",
  notified: "Avisar listo",
  seated: "Pasar a mesa",
  completed: "Completar",
  canceled: "Cancelar",
  no_show: "No llegó",
};

/**
 * These steps are in a menu. Two of them are final and must not be touched in passing, and guests of another day aren't
 * led to a table yet.
 */
const MENU_ICONS: Partial<Record<GuestFlowStatus, LucideIcon>> = { seated: Armchair, canceled: Ban, no_show: UserX };

/**
 * Completed has no tone here. The keys are plain strings, so a status outside the known ones can
 * be looked up too and gives undefined.
 */
const TONES: Partial<Record<string, StatusTone>> = {
  booked: "warning",
  waiting: "warning",
  confirmed: "success",
  notified: "info",
  seated: "info",
  canceled: "danger",
  no_show: "danger",
};

/**
 * An empty name counts as none, so a party with the code A7 is called "Grupo A7".
 */
export const nameGuests = ({ guestDisplayName, referenceCode }: GuestFlowEntry): string =>
  guestDisplayName || `Grupo ${referenceCode}`;

interface GuestCardProps {
  guests: GuestsShown;
  /** The day, if no heading above the card says it. */
  date: string;
  flow: GuestFlow;
  /**
   * Called instead of `flow.moveOn` when the party is to be seated, so the parent decides how that
   * goes on.
   */
  onSeat: () => void;
}

/** Who they are, since when somebody should look after them, and what comes next. */
export function GuestCard({ guests, date, flow, onSeat }: GuestCardProps) {
  const { entry, delay } = guests;
  const { id, status, note, assignedTableLabel, referenceCode, guestDisplayName } = entry;
  // Without a delay the party isn't late. A delay that isn't long is still shown, but in a muted
  // colour and without the red border.
  const isLate = delay?.isLong ?? false;
  const name = nameGuests(entry);
  // May be empty, and then the whole row of buttons and menu is left out.
  const nextStatuses = getGuestFlowNextStatuses(entry);
  // Seating has to be tested first. It has an icon in `MENU_ICONS` as well, so the `in` test alone
  // would put it in the menu even for guests who can be seated now.
  const isRare = (next: GuestFlowStatus) => (next === "seated" ? guests.isLater : next in MENU_ICONS);
  const moveOn = (next: GuestFlowStatus) => (next === "seated" ? onSeat() : flow.moveOn(entry, next));
  return (
    <li className={`flex flex-col gap-2 rounded-card border bg-surface p-3 ${isLate ? "border-bad" : "border-line"}`}>
      <div className="flex items-start gap-3">
        <div className="min-w-0 grow">
          <p className="flex flex-wrap items-baseline gap-x-2">
            {entry.serviceTime && (
              <strong className="text-title tabular-nums">{describeClock(entry.serviceTime)}</strong>
            )}
            <span className="wrap-anywhere font-semibold text-input">{name}</span>
          </p>
          <p className="tabular-nums">{describeParty(entry, date)}</p>
          {delay && <p className={`font-semibold ${isLate ? "text-bad" : "text-muted"}`}>{describeDelay(guests)}</p>}
          {(assignedTableLabel || (referenceCode && guestDisplayName)) && (
            <p className="text-muted">
              {[assignedTableLabel, guestDisplayName && referenceCode && `Código ${referenceCode}`]
                .filter(Boolean)
                .join(" · ")}
            </p>
          )}
          {note && <p className="wrap-anywhere text-muted">{note}</p>}
        </div>
        <QuorviStatusBadge
          tone={TONES[status]}
          label={guestFlowStatusLabels[status as GuestFlowStatus] ?? status}
          className="shrink-0"
        />
      </div>
      <GuestPhone entry={entry} />
      {nextStatuses.length > 0 && (
        <div className="flex gap-2">
          {nextStatuses
            .filter((next) => !isRare(next))
            .map((next) => (
              <QuorviSecondaryButton
                key={next}
                aria-label={`${ACTION_LABELS[next]}: ${name}`}
                disabled={flow.isBusy}
                onClick={() => moveOn(next)}
                className="grow max-sm:px-2"
              >
                {ACTION_LABELS[next]}
              </QuorviSecondaryButton>
            ))}
          <ActionsMenu
            id={`restaurant:guest-flow:${id}`}
            priority={960}
            label={`Más acciones de ${name}`}
            entries={nextStatuses.filter(isRare).map((next) => ({
              label: ACTION_LABELS[next],
              icon: MENU_ICONS[next] ?? Ban,
              isDangerous: next !== "seated",
              isDisabled: flow.isBusy,
              // `void` drops what `moveOn` returns, so the menu gets nothing back from the entry.
              open: () => void moveOn(next),
            }))}
          />
        </div>
      )}
    </li>
  );
}

function describeParty({ kind, partySize, quotedWaitMinutes }: GuestFlowEntry, date: string): string {
  // False for parties that aren't on the waitlist, and the filter below removes it together with
  // an empty date. Four people on the waitlist without a date read "4 persona(s) · espera 20 min".
  const wait = kind === "waitlist" && `espera ${quotedWaitMinutes} min`;
  return [`${partySize} persona(s)`, date, wait].filter(Boolean).join(" · ");
}

function describeDelay({ entry, delay }: GuestsShown): string {
  // The card calls this only with a delay. The 0 is there for the type, which allows none.
  const minutes = delay?.minutes ?? 0;
  // Minutes up to 119, then whole hours rounded down: 120 gives "2 h" and 185 gives "3 h".
  const time = minutes < 120 ? `${minutes} min` : `${Math.floor(minutes / 60)} h`;
  return entry.kind === "waitlist" ? `Espera hace ${time}` : `Llega tarde: ${time}`;
}

/** Buttons to call the guests, and to write them the message that they wait for. */
function GuestPhone({ entry }: { entry: GuestFlowEntry }) {
  const { guestPhone } = entry;
  if (!guestPhone) return null;
  // The message is written from the entry's present status, so it changes when the party moves on.
  // If no chat address comes back, only the link for calling is shown.
  const chat = buildSafeWhatsAppUrl({ baseUrl: guestPhone, message: writeMessage(entry) });
  const style = "inline-flex min-h-11 items-center gap-1.5 font-medium underline underline-offset-4";
  // The calling link keeps digits and plus signs only, so "55 12-34" dials 551234, while the
  // guest's number is shown as it was entered.
  return (
    <p className="flex flex-wrap gap-x-5">
      <a href={`tel:${guestPhone.replace(/[^\d+]/g, "")}`} className={style}>
        <Phone size={16} aria-hidden />
        {guestPhone}
      </a>
      {chat && (
        <a href={chat} target="_blank" rel="noopener noreferrer" className={style}>
          <MessageCircle size={16} aria-hidden />
          WhatsApp
        </a>
      )}
    </p>
  );
}

/**
 * The cases go from the most urgent to the most general, and the first that fits ends the
 * function. The text is only prefilled in the chat link.
 */
function writeMessage({ guestDisplayName, partySize, serviceDate, serviceTime, status }: GuestFlowEntry): string {
  // Needs an empty string where there is no name: that gives "Hola.", while undefined would be
  // written out as a word. With a name it is "Hola Ana."
  const greeting = `Hola${guestDisplayName && ` ${guestDisplayName}`}.`;
  // Comes before the date is checked, so that a party without a date still reads that its table is
  // ready.
  if (status === "notified") return `${greeting} Tu mesa está lista. Te esperamos en la entrada.`;
  // Without a date there is no reservation to speak of, and the greeting stands alone.
  if (!serviceDate) return greeting;
  const people = partySize === 1 ? "1 persona" : `${partySize} personas`;
  // Day and time are joined by a T into one value, such as 2030-05-01T19:30, which
  // `describeReservedTime` puts into words.
  const reservation = `tu reserva para ${people}, ${describeReservedTime(`${serviceDate}T${serviceTime}`)}`;
  // Only a confirmed party reads that it is confirmed. Any other status left here gets the neutral
  // opening, which promises nothing.
  return status === "confirmed"
    ? `${greeting} Confirmamos ${reservation}`
    : `${greeting} Te escribimos por ${reservation}`;
}
