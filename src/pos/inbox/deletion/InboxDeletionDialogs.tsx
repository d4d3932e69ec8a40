/*
 * Shows the two windows for deletions in the inbox: the question before everything is deleted, and
 * the list of what was deleted on this device. The deletion object passed in holds which window is
 * open, the deleted orders and the action that deletes, so these components keep only small
 * display state of their own. Closing a window means setting openWindow to an empty string. An
 * order from the list goes back into the cart through onLoad, which the parent supplies.
 */
import { ChevronDown } from "lucide-react";
import { useState } from "react";
import { formatDateAndTime } from "../../../core/rules/dateTexts";
import { formatMoney } from "../../../core/rules/money";
import type { StoreRow } from "../../../core/rules/storeRow";
import { getCatalogOrderBuyerName } from "../../../customers/buyer";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { DeletedCatalogOrder } from "../../storage/deletedCatalogOrders";
import { InboxItems, sumInboxItems } from "../InboxItems";
import { getInboxKind } from "../inboxLabels";
import { OrderNumber } from "../OrderNumber";
import type { InboxDeletion } from "./useInboxDeletion";

interface InboxDeletionDialogsProps {
  deletion: InboxDeletion;
  /** A deleted order comes into the cart, with nothing in the cloud behind it. */
  onLoad: (order: StoreRow) => unknown;
}

/** Opened from the inbox, and above it. */
export function InboxDeletionDialogs({ deletion, onLoad }: InboxDeletionDialogsProps) {
  // At most one window is mounted. Since closing unmounts it, the kept buyer count and the opened
  // entry start afresh the next time.
  if (deletion.openWindow === "delete-all") return <DeleteAllDialog deletion={deletion} />;
  if (deletion.openWindow === "deleted") return <DeletedOrdersDialog deletion={deletion} onLoad={onLoad} />;
  return null;
}

function DeleteAllDialog({ deletion }: { deletion: InboxDeletion }) {
  const { isDeletingAll, deleteAll, setOpenWindow } = deletion;
  // The entries leave the inbox while this is still open, so the number is kept.
  const [buyerCount] = useState(deletion.countCancelledBuyers);
  // Used by the cancel button and by the window itself, but neither works while the deletion runs:
  // the button is disabled and the window gets no onClose. Nothing here closes the window after
  // deleteAll, so whoever supplies the deletion has to do that.
  const close = () => setOpenWindow("");
  // The line about buyers appears only if somebody will read that their order was cancelled, with
  // its own wording for exactly one.
  return (
    <QuorviModal
      isOpen
      onClose={isDeletingAll ? undefined : close}
      title="Borrar pedidos"
      backLayerId="pos:catalog-orders:delete-all"
      backLayerLabel="Borrar pedidos"
      backLayerPriority={930}
    >
      <p>
        Se borraran los pedidos visibles del catalogo y formulario. Quorvi guardara una copia local en este dispositivo.
      </p>
      {buyerCount > 0 && (
        <p className="mt-3 font-semibold">
          {buyerCount === 1 ? "1 comprador leerá" : `${buyerCount} compradores leerán`} «Cancelado».
        </p>
      )}
      <div className="mt-6 flex justify-end gap-2">
        <QuorviSecondaryButton disabled={isDeletingAll} onClick={close}>
          Cancelar
        </QuorviSecondaryButton>
        <QuorviPrimaryButton className="bg-bad" loading={isDeletingAll} onClick={deleteAll}>
          Borrar todo
        </QuorviPrimaryButton>
      </div>
    </QuorviModal>
  );
}

/**
 * Lists the orders in the sequence in which they are given. The three weeks are only told to the
 * user here; this component neither filters by age nor removes anything.
 */
function DeletedOrdersDialog({ deletion: { deletedOrders, setOpenWindow }, onLoad }: InboxDeletionDialogsProps) {
  // Holds a single key, so opening one entry closes the one that was open. Empty means that all
  // are closed.
  const [openKey, setOpenKey] = useState("");
  return (
    <QuorviModal
      isOpen
      onClose={() => setOpenWindow("")}
      title="Pedidos borrados"
      backLayerId="pos:catalog-orders:deleted"
      backLayerLabel="Pedidos borrados"
      backLayerPriority={920}
    >
      <p className="text-muted text-small">
        Aqui solo se muestran los pedidos y formularios borrados desde este dispositivo. Esta copia es local, no
        sincroniza con otros perfiles y se conserva por 3 semanas.
      </p>
      {deletedOrders.length === 0 && <EmptyPlace text="No hay borrados guardados en este dispositivo." />}
      <ul className="mt-3 divide-y divide-line">
        {deletedOrders.map((order) => {
          // The id alone isn't enough, because a form that its buyer sends again has the same id
          // and can be deleted again. With the time of deletion added, two such entries open and
          // close separately.
          const key = `${order.id}:${order.deletedAt}`;
          const isOpen = key === openKey;
          // The items are shown for closed entries too. Opening an entry adds only the explanation
          // and the button that loads it, so an order can't be put into the cart by the same tap
          // that opens it.
          return (
            <li key={key} className="flex flex-col gap-2 py-3">
              <DeletedOrderHeader order={order} isOpen={isOpen} onToggle={() => setOpenKey(isOpen ? "" : key)} />
              <InboxItems order={order} />
              {isOpen && (
                <div className="flex flex-col gap-2 text-small">
                  <p className="text-muted">
                    Carga este registro al carrito con la informacion guardada localmente en este dispositivo.
                  </p>
                  <QuorviPrimaryButton className="self-end" onClick={() => onLoad(order)}>
                    Agregar al carrito
                  </QuorviPrimaryButton>
                </div>
              )}
            </li>
          );
        })}
      </ul>
    </QuorviModal>
  );
}

/**
 * The header keeps no state: the list decides whether it is open, and onToggle only reports the
 * tap.
 */
interface DeletedOrderHeaderProps {
  order: DeletedCatalogOrder;
  isOpen: boolean;
  onToggle: () => void;
}

function DeletedOrderHeader({ order, isOpen, onToggle }: DeletedOrderHeaderProps) {
  // Without a buyer's name the kind of entry becomes the heading, and the smaller line below then
  // leaves it out so that it isn't shown twice.
  const name = getCatalogOrderBuyerName(order);
  const kind = getInboxKind(order);
  // The whole header is one button, so a tap on the name, the time or the amount toggles the
  // entry. The arrow is hidden from screen readers, which learn the state from aria-expanded.
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      onClick={onToggle}
      className="flex min-h-11 items-start justify-between gap-3 text-left"
    >
      <span className="min-w-0">
        <span className="block font-medium wrap-anywhere">{name || kind}</span>
        <span className="flex flex-wrap gap-x-2 text-muted text-small">
          {name && <span>{kind}</span>}
          <OrderNumber order={order} />
        </span>
        <span className="block text-muted text-small tabular-nums">Borrado: {formatDateAndTime(order.deletedAt)}</span>
      </span>
      <span className="flex shrink-0 items-center gap-1 font-semibold tabular-nums">
        {formatMoney(sumInboxItems(order))}
        <ChevronDown size={18} aria-hidden className={`text-muted ${isOpen ? "rotate-180" : ""}`} />
      </span>
    </button>
  );
}
