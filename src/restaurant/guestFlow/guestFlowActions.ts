/*
 * Keeps the reservations and waiting groups of one account on the screen and sends what is done
 * about them to the cloud. A read through useCloudList replaces entries, hasMore and freeTables
 * together. A write runs inside change, and its answer carries the changed entry, which showEntry
 * puts into the same list without a new read. Steps on an existing entry send along the revision
 * that the caller had on the screen, and get their actionId from sendKeyed. Where a table may have
 * changed hands, showTables reads the list again and tells the page.
 */
import { useState } from "react";
import { restaurantClient } from "../../core/backend/backendClients";
import { toFields } from "../../core/rules/cloudValues";
import { toNumber } from "../../core/rules/recordAmounts";
import { asArray, toText } from "../../core/rules/text";
import type { ShowNotification } from "../../ui/feedback/notification";
import { type GuestFlowEntry, type GuestFlowStatus, type GuestForm, normalizeGuestFlowEntry } from "../guest/guestFlow";
import { createKeyedRequests } from "../operations/keyedRequests";
import { awaitAnswer } from "../operations/shellServices";
import { useCloudList } from "../operations/useCloudList";
import type { RestaurantAccount } from "../settings/hub/useTableList";

/** Whether they reserve or wait says the list on which they are written. */
export type NewGuests = Omit<GuestForm, "kind">;

/** A table to which a group can be led. */
export interface FreeTable {
  id: string;
  label: string;
  capacity: number;
}

/**
 * The answer is untyped here, so each field is converted by itself, and nothing beyond these three
 * gets through.
 */
const readFreeTable = (stored: unknown): FreeTable => {
  const { id, label, capacity } = toFields(stored);
  return { id: toText(id), label: toText(label), capacity: toNumber(capacity) };
};

interface GuestFlowPlace {
  account: RestaurantAccount;
  showNotification: ShowNotification;
  changesElsewhere?: number;
  /** The page below shows tables, and one was taken or left. */
  onTablesChanged?: () => void;
}

const MANUAL_NOTICE =
  "El registro quedó avisado. El adaptador físico aún requiere conexión; usa el aviso manual como respaldo.";

const OVERBOOKED = "Reserva confirmada. A esa hora ya hay más personas que cupos.";

/** Who has reserved a table and who waits for one, from the cloud, and what is done about them there. */
export function useGuestFlow({ account, changesElsewhere, showNotification, onTablesChanged }: GuestFlowPlace) {
  const [entries, setEntries] = useState<readonly GuestFlowEntry[]>([]);
  const [hasMore, setHasMore] = useState(false);
  const [freeTables, setFreeTables] = useState<readonly FreeTable[]>([]);
  // The creator is passed uncalled, so React keeps one result for as long as the component is
  // mounted. Calling it here would build a new sender at each render.
  const [sendKeyed] = useState(createKeyedRequests);
  const { load, change, ...state } = useCloudList({
    ask: () => restaurantClient.restaurantGuestFlowList({ ...account }),
    show(answer) {
      setEntries(asArray(answer.entries).map(normalizeGuestFlowEntry));
      // A missing field, or the text "true", counts as no further entries.
      setHasMore(answer.hasMore === true);
      setFreeTables(asArray(answer.freeTables).map(readFreeTable));
    },
    texts: { read: "Reservas y espera actualizadas.", unread: "No fue posible consultar reservas y espera." },
    changesElsewhere,
    showNotification,
  });

  // An entry that is listed is replaced where it stands, and an unknown one goes to the top: with
  // a, b, c on the screen, a changed b keeps its second place, and a new d gives d, a, b, c. The
  // updater form works on the latest list, even if a read replaced it while the request was under
  // way.
  const showEntry = (answer: unknown): GuestFlowEntry => {
    const changed = normalizeGuestFlowEntry(toFields(answer).entry);
    setEntries((before) =>
      before.some(({ id }) => id === changed.id)
        ? before.map((entry) => (entry.id === changed.id ? changed : entry))
        : [changed, ...before],
    );
    return changed;
  };

  const showTables = () => {
    void load({ isQuiet: true });
    onTablesChanged?.();
  };

  return {
    ...state,
    entries,
    /** True if there are more later entries than these. */
    hasMore,
    freeTables,
    load,

    /** Creates an entry. The same form is the same entry, however often it is sent. */
    create: (kind: GuestFlowEntry["kind"], form: NewGuests, actionId: string) =>
      change(async () => {
        // The kind comes after the form's fields, so the argument wins if a form object still
        // carries a kind of its own.
        const request = { ...account, ...form, kind, actionId };
        showEntry(await awaitAnswer(restaurantClient.restaurantGuestFlowSave(request)));
        return kind === "waitlist" ? "Grupo agregado a la lista de espera." : "Reserva creada.";
      }, "No fue posible guardar el registro."),

    async moveOn({ id, revision, tableSessionId }: GuestFlowEntry, nextStatus: GuestFlowStatus) {
      await change(async () => {
        const sent = sendKeyed("guest-flow-status", { id, nextStatus }, (actionId) => {
          const request = { ...account, entryId: id, nextStatus, expectedRevision: revision, actionId };
          return restaurantClient.restaurantGuestFlowUpdateStatus(request);
        });
        const answer = toFields(await awaitAnswer(sent));
        // The entry is shown before the text is chosen, so the list is up to date whichever of the
        // three messages follows.
        const { notification } = showEntry(answer);
        if (answer.isOverbooked === true) return OVERBOOKED;
        const notice = notification?.status ?? "";
        // The manual notice needs a notification status that is neither empty nor "sent". Without
        // a notification, notice is "" and the plain text is returned.
        const isUntold = nextStatus === "notified" && notice !== "" && notice !== "sent";
        return isUntold ? MANUAL_NOTICE : "Estado actualizado.";
      }, "No fue posible actualizar el estado.");
      // This looks at the session that the entry had before the step, since the step itself may
      // have ended it.
      if (tableSessionId) showTables();
    },

    async seat({ id, revision }: GuestFlowEntry, tableId: string) {
      const isSeated = await change(async () => {
        const sent = sendKeyed("guest-flow-seat", { id, tableId }, (actionId) => {
          const request = { ...account, entryId: id, tableId, expectedRevision: revision, actionId };
          return restaurantClient.restaurantGuestFlowSeat(request);
        });
        showEntry(await awaitAnswer(sent));
        return "Grupo asignado y mesa abierta en una sola operación.";
      }, "No fue posible asignar la mesa.");
      // The tables are read after a refusal too: this one may have been taken.
      showTables();
      return isSeated;
    },
  };
}

export type GuestFlow = ReturnType<typeof useGuestFlow>;
