/*
 * Shows the reservations or the waiting list of a restaurant and opens the dialogs that add a
 * group or lead one to a table. One flow object from useGuestFlow holds the entries, the loading
 * state and the actions, and the cards and both dialogs share it. On each render the entries of
 * the chosen kind are sorted against one clock into days, which are drawn open, and past ones,
 * which are folded away. Loading, empty and failed states take the place of the list only while
 * there is nothing of that kind to show.
 */
import { Plus, RefreshCw } from "lucide-react";
import { useState } from "react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { FoldedSection } from "../../ui/FoldedSection";
import type { ShowNotification } from "../../ui/feedback/notification";
import { ScreenLoading } from "../../ui/ScreenLoading";
import type { GuestFlowEntry, GuestFlowKind } from "../guest/guestFlow";
import { useBoardClock } from "../operations/useBoardClock";
import type { RestaurantAccount } from "../settings/hub/useTableList";
import { GuestCard } from "./GuestCard";
import { describeDay, describeFullDay, type GuestDay, type GuestsShown, sortGuests } from "./guestDays";
import { useGuestFlow } from "./guestFlowActions";
import { NewGuestsDialog } from "./NewGuestsDialog";
import { SeatGuestsDialog } from "./SeatGuestsDialog";

export interface GuestFlowEntriesProps {
  account: RestaurantAccount;
  /** The time zone in which the days begin. */
  timeZone: unknown;
  /**
   * Only the starting value in the form for new guests. Each entry then carries its own quoted
   * minutes, and its delay is measured against those.
   */
  defaultQuotedWaitMinutes: number;
  /** The list is read again whenever this number changes. */
  changesElsewhere?: number;
  /**
   * Optional because GuestDoor leaves it out: a window opened from the room learns of changes
   * through onLeave instead.
   */
  onTablesChanged?: () => void;
  showNotification: ShowNotification;
}

/** Who comes today and later, and who waits at the door, for whoever receives them. */
export function GuestFlowEntries(props: GuestFlowEntriesProps) {
  const { timeZone, defaultQuotedWaitMinutes } = props;
  // The props go in whole. The account, changesElsewhere, onTablesChanged and showNotification are
  // not used in this component, so this call is their only way to the hook.
  const flow = useGuestFlow(props);
  // Switching only filters entries that are already loaded, since the hook isn't told the kind. It
  // also decides what the form for new guests creates.
  const [kind, setKind] = useState<GuestFlowKind>("reservation");
  const [isAdding, setAdding] = useState(false);
  // The entry as it was when its card was pressed; undefined means that the dialog is closed.
  const [seated, setSeated] = useState<GuestFlowEntry>();
  // One instant serves the whole render, so the day that counts as today and the delays on the
  // cards agree.
  const clock = { now: useBoardClock(0), timeZone };
  // The day of today begins at five in the morning: at 01:30 on 6 March it is still "2026-03-05".
  // The same value marks the head of the day and limits the dates that can be reserved.
  const { today, days, past } = sortGuests(flow.entries, kind, clock);
  // Past entries count too, so a view with only closed ones shows the folded section and no empty
  // message.
  const isEmpty = days.length + past.length === 0;
  // Cards under a day get no date, since the head above them names it. Past ones come from mixed
  // days and bring their own.
  const card = (guests: GuestsShown, date = "") => (
    <GuestCard key={guests.entry.id} guests={guests} date={date} flow={flow} onSeat={() => setSeated(guests.entry)} />
  );
  return (
    <section aria-label="Reservas y lista de espera" className="flex flex-col gap-4">
      <div className="flex flex-wrap gap-2 max-sm:*:grow">
        <QuorviSegmentedControl
          aria-label="Qué mostrar"
          value={kind}
          onChange={setKind}
          options={[
            { value: "reservation", label: "Reservas" },
            { value: "waitlist", label: "Lista de espera" },
          ]}
          className="max-sm:basis-full"
        />
        <QuorviSecondaryButton
          icon={RefreshCw}
          loading={flow.status === "loading"}
          onClick={() => flow.load()}
          className="sm:ml-auto"
        >
          Actualizar
        </QuorviSecondaryButton>
        <QuorviPrimaryButton icon={Plus} onClick={() => setAdding(true)}>
          Agregar
        </QuorviPrimaryButton>
      </div>
      {isEmpty && flow.status === "loading" && <ScreenLoading label="Consultando reservas y espera…" />}
      {isEmpty && flow.status === "ready" && <EmptyPlace text="No hay registros en esta vista." />}
      {isEmpty && flow.status === "error" && (
        <EmptyPlace
          text="No fue posible consultar reservas y espera."
          action={{ label: "Reintentar", open: flow.load }}
        />
      )}
      {days.map((day) => (
        <section key={day.day} aria-label={describeDay(day.day, today).name} className="flex flex-col gap-2">
          <DayHead day={day} today={today} />
          <ul className="flex flex-col gap-2">{day.guests.map((guests) => card(guests))}</ul>
        </section>
      ))}
      {flow.hasMore && (
        <p className="text-muted">Hay más reservas: se muestran las más próximas y las que faltan por confirmar.</p>
      )}
      {past.length > 0 && (
        <FoldedSection title="Anteriores y cerradas" status={past.length}>
          <ul className="flex flex-col gap-2">{past.map((guests) => card(guests, describeFullDay(guests.day)))}</ul>
        </FoldedSection>
      )}
      {isAdding && (
        <NewGuestsDialog
          kind={kind}
          quotedWaitMinutes={defaultQuotedWaitMinutes}
          today={today}
          flow={flow}
          onClose={() => setAdding(false)}
        />
      )}
      {seated && <SeatGuestsDialog guests={seated} flow={flow} onClose={() => setSeated(undefined)} />}
    </section>
  );
}

function DayHead({ day, today }: { day: GuestDay; today: string }) {
  // Yesterday, today and tomorrow have a short name and the date beside it. For other days the
  // name is the date itself and the second text is empty.
  const { name, date } = describeDay(day.day, today);
  // Both count only groups still to be received. Groups of 2 and 5 that are expected and one that
  // already sits give 2 groups and 7 people; with nobody expected the count is left out.
  const { partyCount, personCount } = day;
  return (
    <header
      className={`flex flex-wrap items-baseline gap-x-2 rounded-control px-3 py-2 ${day.day === today ? "bg-chosen text-on-chosen" : "bg-surface-2"}`}
    >
      <h4 className="font-semibold text-title first-letter:uppercase">{name}</h4>
      <span>{date}</span>
      {partyCount > 0 && (
        <span className="ml-auto tabular-nums">
          {partyCount} {partyCount === 1 ? "grupo" : "grupos"} · {personCount}{" "}
          {personCount === 1 ? "persona" : "personas"}
        </span>
      )}
    </header>
  );
}
