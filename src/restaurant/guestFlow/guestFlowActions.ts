import { useEffect, useEffectEvent, useRef, useState } from "react";
import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { toNumber } from "../../core/rules/recordAmounts";
import { asArray, toText } from "../../core/rules/text";
import type { ShowNotification } from "../../ui/feedback/notification";
import { type GuestFlowEntry, type GuestFlowStatus, type GuestForm, normalizeGuestFlowEntry } from "../guest/guestFlow";
import { createKeyedRequests } from "../operations/keyedRequests";
import { awaitAnswer } from "../operations/shellServices";
import type { RestaurantAccount } from "../settings/hub/useTableList";

/** Whether they reserve or wait says the list on which they are written. */
export type NewGuests = Omit<GuestForm, "kind">;

/** Where a group can be led to. */
export interface FreeTable {
  id: string;
  label: string;
  capacity: number;
}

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

/** What another device has changed meanwhile is read again before anybody is told of it. */
const isOutdated = (error: unknown) => /aborted|not-found/.test(toText(toFields(error).code));

/** Who has reserved a table and who waits for one, from the cloud, and what is done about them there. */
export function useGuestFlow({ account, changesElsewhere, showNotification, onTablesChanged }: GuestFlowPlace) {
  const [entries, setEntries] = useState<readonly GuestFlowEntry[]>([]);
  const [hasMore, setHasMore] = useState(false);
  const [freeTables, setFreeTables] = useState<readonly FreeTable[]>([]);
  const [status, setStatus] = useState<"loading" | "ready" | "error">("loading");
  const [busyId, setBusyId] = useState("");
  const [sendKeyed] = useState(createKeyedRequests);
  const isBusy = useRef(false);
  const changeCount = useRef(0);
  const reading = useRef<Promise<void>>(undefined);

  const read = async (): Promise<void> => {
    const countBefore = changeCount.current;
    const answer = toFields(await awaitAnswer(restaurantClient.restaurantGuestFlowList({ ...account })));
    // What was done here meanwhile may be missing in it.
    if (countBefore !== changeCount.current) return read();
    setEntries(asArray(answer.entries).map(normalizeGuestFlowEntry));
    setHasMore(answer.hasMore === true);
    setFreeTables(asArray(answer.freeTables).map(readFreeTable));
    setStatus("ready");
  };

  const load = ({ isQuiet = false } = {}): Promise<void> => {
    reading.current ??= (async () => {
      setStatus("loading");
      try {
        await read();
        if (!isQuiet) showNotification("Reservas y espera actualizadas.");
      } catch (error) {
        setStatus("error");
        showNotification(describeFailure(error, "No fue posible consultar reservas y espera."), "error");
      } finally {
        reading.current = undefined;
      }
    })();
    return reading.current;
  };
  const loadQuietly = useEffectEvent(() => {
    // A list that is being read may be older.
    changeCount.current++;
    void load({ isQuiet: true });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: somebody else receives guests too, and diners ask for tables
  useEffect(() => loadQuietly(), [changesElsewhere]);

  /** One change at a time. False where it failed, and whoever asked for it has read why. */
  const change = async (id: string, send: () => Promise<GuestFlowEntry>, fault: string): Promise<boolean> => {
    if (isBusy.current) return false;
    isBusy.current = true;
    setBusyId(id);
    try {
      const changed = await send();
      changeCount.current++;
      setEntries((before) =>
        before.some((entry) => entry.id === changed.id)
          ? before.map((entry) => (entry.id === changed.id ? changed : entry))
          : [changed, ...before],
      );
      return true;
    } catch (error) {
      if (isOutdated(error)) await load({ isQuiet: true });
      showNotification(describeFailure(error, fault), "error");
      return false;
    } finally {
      isBusy.current = false;
      setBusyId("");
    }
  };
  const readEntry = (answer: unknown) => normalizeGuestFlowEntry(toFields(answer).entry);

  const showTables = () => {
    void load({ isQuiet: true });
    onTablesChanged?.();
  };

  return {
    entries,
    /** Not all that come later are among them. */
    hasMore,
    freeTables,
    status,
    /** What is being changed; empty for nothing. */
    busyId,
    load,

    /** The same form is the same entry, however often it is sent. */
    create: (kind: GuestFlowEntry["kind"], form: NewGuests, actionId: string) =>
      change(
        actionId,
        async () => {
          const request = { ...account, ...form, kind, actionId };
          const entry = readEntry(await awaitAnswer(restaurantClient.restaurantGuestFlowSave(request)));
          showNotification(kind === "waitlist" ? "Grupo agregado a la lista de espera." : "Reserva creada.");
          return entry;
        },
        "No fue posible guardar el registro.",
      ),

    async moveOn({ id, revision, tableSessionId }: GuestFlowEntry, nextStatus: GuestFlowStatus) {
      await change(
        id,
        async () => {
          const sent = sendKeyed("guest-flow-status", { id, nextStatus }, (actionId) => {
            const request = { ...account, entryId: id, nextStatus, expectedRevision: revision, actionId };
            return restaurantClient.restaurantGuestFlowUpdateStatus(request);
          });
          const entry = readEntry(await awaitAnswer(sent));
          const notice = entry.notification?.status ?? "";
          const isUntold = nextStatus === "notified" && notice !== "" && notice !== "sent";
          showNotification(isUntold ? MANUAL_NOTICE : "Estado actualizado.");
          return entry;
        },
        "No fue posible actualizar el estado.",
      );
      if (tableSessionId) showTables();
    },

    async seat({ id, revision }: GuestFlowEntry, tableId: string) {
      const isSeated = await change(
        id,
        async () => {
          const sent = sendKeyed("guest-flow-seat", { id, tableId }, (actionId) => {
            const request = { ...account, entryId: id, tableId, expectedRevision: revision, actionId };
            return restaurantClient.restaurantGuestFlowSeat(request);
          });
          const entry = readEntry(await awaitAnswer(sent));
          showNotification("Grupo asignado y mesa abierta en una sola operación.");
          return entry;
        },
        "No fue posible asignar la mesa.",
      );
      // Also after a refusal: the table may have been taken.
      showTables();
      return isSeated;
    },
  };
}

export type GuestFlow = ReturnType<typeof useGuestFlow>;
