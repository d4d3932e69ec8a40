/*
 * Tells the cashier in a modal that orders have been holding stock for too long, and leads to the
 * inbox. The stale orders are worked out from the inbox rows and a clock; a hook then compares
 * their ids with those already noted for this store in session storage. The modal opens only if a
 * new one turned up, no other window is in use and there still are stale orders. Nothing is
 * released here.
 */
import { useEffect, useMemo, useState } from "react";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, compareTexts } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { listStaleInventoryReservations } from "../cart/staleReservations";
import type { PosSaleState } from "../sale/posSaleState";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { useInboxRows } from "./useInboxRows";
import { useReservationClock } from "./useReservationClock";

/** Goods that the catalog holds back for too long are missed on the shelf: each of their orders is told of once. */
export function StaleReservationNotice() {
  const { sale } = usePosStores();
  const staleOrders = useStaleOrders();
  const [isDue, dismiss] = useDueNotice(staleOrders);
  // The notice waits while somebody fills in another window.
  const isFree = usePosSale(({ dialog, prompt }) => !dialog && !prompt);
  const count = staleOrders.length;
  // The first row is taken for the oldest, so this relies on the order in which the list arrives.
  const [oldest] = staleOrders;
  const reviewStaleReservations = () => {
    dismiss();
    // The highlight and the dialog are set in one update, so the inbox never opens without knowing
    // which row to show.
    sale.setState({ highlightedCatalogOrderId: oldest?.id ?? "", dialog: "catalog-orders" });
  };
  return (
    <QuorviModal
      isOpen={isDue && isFree && count > 0}
      onClose={dismiss}
      title="Reserva de stock pendiente"
      maxWidth="sm:max-w-md"
      backLayerId="pos:stale-catalog-reservations"
      backLayerLabel="Reservas antiguas"
      backLayerPriority={890}
    >
      <div aria-live="polite" className="flex flex-col gap-2">
        <p>
          Tienes {count} {count === 1 ? "pedido" : "pedidos"} con stock reservado hace más de 2 horas.
        </p>
        <p className="text-muted">
          Revísalos y libera el stock si la orden no se completó. Quorvi no liberará ninguna reserva automáticamente.
        </p>
      </div>
      <ModalActions className="mt-5">
        <QuorviSecondaryButton onClick={dismiss}>Ahora no</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={reviewStaleReservations}>Revisar pedidos</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

function useStaleOrders(): StoreRow[] {
  const rows = useInboxRows();
  const nowMs = useReservationClock(rows);
  // Recomputed when the rows change or the clock moves on, since an order can become stale without
  // any change to its data.
  return useMemo(() => listStaleInventoryReservations(rows, nowMs), [rows, nowMs]);
}

/** Whether the notice shows: once in a session for the same orders, and not above the list that contains them. */
function useDueNotice(staleOrders: readonly StoreRow[]): [isDue: boolean, dismiss: () => void] {
  const { sale } = usePosStores();
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const isInboxOpen = usePosSale(isInboxShown);
  const [isDue, setIsDue] = useState(false);
  // One string in a fixed order lets the effect compare contents and not arrays: b, a and a, b
  // both give "a|b". Sorting works on the mapped copy and leaves `staleOrders` as it was.
  const ids = staleOrders
    .map(({ id }) => id)
    .sort(compareTexts)
    .join("|");
  useEffect(() => {
    // The empty case has to be caught first, because splitting an empty string would give one
    // empty id. Noting happens even while the inbox is open, so orders seen there do not raise the
    // notice later.
    const hasNew = ids !== "" && noteStaleOrders(storeId, ids.split("|"));
    // Reads the dialog at this moment and not as a dependency; otherwise closing the inbox would
    // run the effect again.
    if (hasNew && !isInboxShown(sale.getState())) setIsDue(true);
  }, [sale, storeId, ids]);
  // Opening the inbox in any way counts as an answer, not just the button in the notice.
  useEffect(() => {
    if (isInboxOpen) setIsDue(false);
  }, [isInboxOpen]);
  return [isDue, () => setIsDue(false)];
}

const isInboxShown = ({ dialog }: PosSaleState) => dialog === "catalog-orders";

const MOST_SEEN = 100;

/** Notes these orders. Returns true if one of them is new in this session. */
function noteStaleOrders(storeId: string, ids: readonly string[]): boolean {
  const key = `quorvi-stale-catalog-reservations-seen:${storeId}`;
  const seen = asArray(readStoredJson(key, "sessionStorage"));
  const newIds = ids.filter((id) => !seen.includes(id));
  if (newIds.length === 0) return false;
  // Keeps the latest entries: with 99 seen and 3 new ones, the first 2 of the 102 fall out.
  writeStored(key, JSON.stringify([...seen, ...newIds].slice(-MOST_SEEN)), "sessionStorage");
  return true;
}
