/*
 * Derives a storage key from the store and its latest review, and shows the decision's message
 * while that key is unmarked. Closing marks it on the device, whereas Escape hides it in this
 * component's state alone. An approval is marked without being shown.
 */
import { type KeyboardEvent, useEffect, useState } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { toText } from "../../core/rules/text";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../ui/modal/QuorviModal";

/** Tells a store once why its catalog wasn't approved. That it was, its own page shows. */
export function CatalogDecisionDialog({ store }: { store: StoreRecord }) {
  const message = toText(store.catalogVerificationDecisionMessage).trim();
  const status = toText(store.catalogVerificationStatus);
  const reviewedAt = toText(store.catalogVerificationReviewedAt);
  // Store "faro" reviewed on 2026-05-10 gets a key ending in "faro-2026-05-10"; without a date it
  // ends in the status, as in "faro-rejected".
  const key = `velm-catalog-decision-${store.id}-${reviewedAt || status}`;
  const isApproval = message !== "" && status === "approved";
  // Holds the key rather than a flag, so a later decision with another key appears even while this
  // stays mounted.
  const [hiddenKey, setHiddenKey] = useState("");
  // The effect stands before the early return because hooks must run on each render, and because
  // an approval returns null there.
  useEffect(() => {
    if (isApproval) writeStored(key, "shown");
  }, [isApproval, key]);
  if (!message || isApproval || hiddenKey === key || readStored(key)) return null;

  const close = () => {
    writeStored(key, "shown");
    // Writing to storage causes no render; this state change is what takes the dialog away.
    setHiddenKey(key);
  };
  /** Escape can be meant for something else: the next start tells it again. */
  const hideOnEscape = (event: KeyboardEvent) => {
    if (event.key !== "Escape") return;
    event.preventDefault();
    setHiddenKey(key);
  };
  const [title, catalog] = isRestaurantModeEnabled(store)
    ? ["Verificación del menú digital", "menú digital"]
    : ["Verificación de catálogo", "catálogo"];
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears the dialog's own keys
    <div onKeyDown={hideOnEscape}>
      <QuorviModal isOpen onClose={close} title={title} maxWidth="sm:max-w-md">
        <div className="flex flex-col gap-4">
          <p>{message}</p>
          {isCatalogBlocked(toFields(store)) && (
            <p className="text-muted">
              Tus clientes no ven el {catalog} por ahora. Para reactivarlo, envía las fotos de tu identificación desde
              Administración, en Configuración de tienda.
            </p>
          )}
          <QuorviSecondaryButton onClick={close}>Entendido</QuorviSecondaryButton>
        </div>
      </QuorviModal>
    </div>
  );
}
