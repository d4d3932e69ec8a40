import { ChevronDown } from "lucide-react";
import { useState } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { refreshStores } from "../actions/accountStores";
import { switchActiveStore } from "../actions/switchStore";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";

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
    if (listOtherStores(useCollections.getState().stores, store).length) setIsOpen(!isOpen);
    else showNotification(isRestaurant ? "No hay más sedes creadas" : "No hay más tiendas creadas", "error");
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
            <li key={other.id}>
              <button
                type="button"
                onClick={() => {
                  setIsOpen(false);
                  switchActiveStore(other);
                }}
                className="flex min-h-11 w-full items-center px-3 py-1.5 text-left hover:bg-surface-2"
              >
                <StoreLines name={other.name || noName} address={other.address} />
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

/** The account's other stores that are in use. */
const listOtherStores = (stores: readonly StoreRecord[], open: StoreRecord | null) =>
  stores.filter((other) => other.id !== open?.id && isStoreInUse(other));

function StoreLines({ name, address }: { name: string; address?: string }) {
  return (
    <span className="min-w-0 flex-1">
      <span className="line-clamp-2 font-semibold">{name}</span>
      {address && <span className="block truncate text-caption text-muted">{address}</span>}
    </span>
  );
}
