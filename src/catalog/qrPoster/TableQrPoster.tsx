/*
 * Adapts the catalog's poster window to a single restaurant table. It passes the window a copy of
 * the store with the table's identity and the table's menu address, and reports copying results as
 * notifications.
 */
import type { StoreRecord } from "../../core/rules/accountRecords";
import { productAddress } from "../../core/settings/deploymentSettings";
import type { AdministeredTable } from "../../restaurant/tables/tableRecord";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import type { ShowNotification } from "../../ui/feedback/notification";
import CatalogQrModal from "./CatalogQrModal";

interface TableQrPosterProps {
  store: StoreRecord;
  table: AdministeredTable;
  showNotification: ShowNotification;
  onClose: () => void;
}

/** The poster with a table's own QR code. Each table has its own settings, which are only stored on this device. */
export default function TableQrPoster({ store, table, showNotification, onClose }: TableQrPosterProps) {
  // Resolves the table's path against the product's address, because a printed code needs a
  // complete URL.
  const address = new URL(table.menuPath, productAddress).href;
  const copyAddress = () =>
    writeClipboardText(address).then(
      () => showNotification("Enlace de mesa copiado."),
      () => showNotification("Este dispositivo no permite copiar el enlace.", "error"),
    );
  // The combined id keeps settings apart: store "s1" and table "4" give "s1-mesa-4". Clearing
  // `catalogQrSettings` prevents the store's own poster settings from carrying over, while the
  // logo is still inherited.
  const poster = {
    ...store,
    id: `${store.id}-mesa-${table.id}`,
    name: `${store.name || "Restaurante"} · ${table.label}`,
    catalogQrSettings: undefined,
  };
  return (
    <CatalogQrModal
      store={poster}
      restaurantMode
      tableName={table.label}
      catalogUrl={address}
      persistSettings={keepOnDevice}
      onCopyError={() => showNotification("Este dispositivo no permite copiar el QR.", "error")}
      onCopyAddress={copyAddress}
      onClose={onClose}
    />
  );
}

/**
 * Does nothing, because the combined id belongs to no store record.
 */
const keepOnDevice = () => {};
