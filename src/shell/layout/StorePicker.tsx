import { ChevronDown } from "lucide-react";
import { useId, useMemo, useState } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { isOrderAwaitingStoreAction } from "../../sales/records/awaitingOrders";
import { refreshStores } from "../actions/accountStores";
import { switchActiveStore } from "../actions/switchStore";
import { readOtherInboxes } from "../loading/buyersInbox";
import { showNotification } from "../services/notices";
import { countOpenOrders, useBuyersRecords } from "../state/buyersInbox";
import { useCollections } from "../state/collections";
import { getStoreOrders } from "../state/storeRecords";
import { MenuBadge } from "./menu/MenuBadge";

interface StorePickerProps {
  store: StoreRecord | null;
  isRestaurant: boolean;
}

/** The open store, and the way to the account's others. */
export function StorePicker({ store, isRestaurant }: StorePickerProps) {
  const otherStores = listOtherStores(
    useCollections(({ stores }) => stores),
    store,
  );
  const { translate } = useQuorviLanguage();
  const [isOpen, setIsOpen] = useState(false);
  const noName = isRestaurant
    ? translate("Seleccionar sede", "Select location")
    : translate("Seleccionar tienda", "Select store");
  const toggle = async () => {
    const isRead = isOpen || refreshStores();
    // A device that has just started may know of no other store yet.
    if (!otherStores.length) await isRead;
    const stores = listOtherStores(useCollections.getState().stores, store);
    if (stores.length > 0) {
      setIsOpen(!isOpen);
      if (!isOpen) void readOtherInboxes(stores.map(({ id }) => id));
    } else showNotification(isRestaurant ? "No hay más sedes creadas" : "No hay más tiendas creadas", "error");
  };
  return (
    <div className="min-w-0 flex-1">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={toggle}
        className="flex min-h-11 w-full items-center gap-2 rounded-control border border-line px-3 py-1.5 text-left hover:border-ink"
      >
        <StoreLines name={store?.name || noName} address={store?.address} />
        <ChevronDown size={17} aria-hidden className={`shrink-0 transition-transform ${isOpen ? "rotate-180" : ""}`} />
      </button>
      {isOpen && (
        <ul className="mt-1 flex max-h-60 flex-col overflow-y-auto rounded-control border border-line">
          {otherStores.map((other) => (
            <OtherStore key={other.id} store={other} noName={noName} onClose={() => setIsOpen(false)} />
          ))}
        </ul>
      )}
    </div>
  );
}

/** The account's other stores that are in use. */
const listOtherStores = (stores: readonly StoreRecord[], open: StoreRecord | null) =>
  stores.filter((other) => other.id !== open?.id && isStoreInUse(other));

interface OtherStoreProps {
  store: StoreRecord;
  noName: string;
  onClose: () => void;
}

function OtherStore({ store, noName, onClose }: OtherStoreProps) {
  const waitingCount = useWaitingCount(store.id);
  const badgeId = useId();
  return (
    <li>
      <button
        type="button"
        aria-describedby={waitingCount > 0 ? badgeId : undefined}
        onClick={() => {
          onClose();
          switchActiveStore(store);
        }}
        className="flex min-h-11 w-full items-center gap-2 px-3 py-1.5 text-left hover:bg-surface-2"
      >
        <StoreLines name={store.name || noName} address={store.address} />
        <MenuBadge id={badgeId} count={Math.min(waitingCount, 99)} className="shrink-0" />
      </button>
    </li>
  );
}

/** What buyers have sent to a store, and the orders there that wait for somebody. */
function useWaitingCount(storeId: string): number {
  const ownerUid = getAccountDataOwner();
  const entryCount = useBuyersRecords((inbox) => countOpenOrders(inbox, { ownerUid, storeId }));
  const orders = useCollections((collections) => getStoreOrders(collections.orders, storeId));
  return useMemo(
    () => entryCount + orders.filter((order) => isOrderAwaitingStoreAction(order)).length,
    [entryCount, orders],
  );
}

function StoreLines({ name, address }: { name: string; address?: string }) {
  return (
    <span className="min-w-0 flex-1">
      <span className="line-clamp-2 font-semibold">{name}</span>
      {address && <span className="block truncate text-caption text-muted">{address}</span>}
    </span>
  );
}
