/*
 * Lets somebody rename a store and shows whether the cloud has accepted the name. The field shows
 * the typed text while there is some, and otherwise the store's own name. Saving runs a
 * transaction: success drops the typed text, and failure keeps it and shows an error.
 */
import { runTransaction, type Transaction } from "firebase/firestore";
import { type FormEvent, useState } from "react";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendDb } from "../../core/backend/backendDb";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";

export function StoreNameForm({ store }: { store: StoreRecord }) {
  /** Undefined until somebody types: the field then follows the store. */
  const [typedName, setTypedName] = useState<string>();
  const [progress, setProgress] = useState<"idle" | "saving" | "failed">("idle");
  // An emptied field is "" and not undefined, so it stays empty instead of jumping back to the
  // store's name. The button is disabled meanwhile.
  const name = typedName ?? store.name ?? "";

  const save = async (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    setProgress("saving");
    try {
      // Trimmed like the button's comparison: for a store called "La Loma", typing "La Loma "
      // counts as unchanged.
      await awaitCloudWrite(() => renameStore(store.id, name.trim()));
      // Cleared only after the write has succeeded, so that a failed attempt doesn't lose what was
      // typed.
      setTypedName(undefined);
      setProgress("idle");
    } catch {
      setProgress("failed");
    }
  };

  return (
    <form onSubmit={save} className="flex flex-wrap items-end gap-2">
      <QuorviTextField
        id="store-name"
        label="Nombre de la tienda"
        value={name}
        onChange={(event) => setTypedName(event.target.value)}
        error={progress === "failed" ? "No se guardó. Revisa la conexión e intenta de nuevo." : ""}
        className="min-w-60 flex-1"
      />
      <QuorviPrimaryButton
        type="submit"
        loading={progress === "saving"}
        disabled={!name.trim() || name.trim() === store.name}
        className={progress === "failed" ? "mb-6" : ""}
      >
        Guardar
      </QuorviPrimaryButton>
    </form>
  );
}

/** In a transaction, which the cloud takes or refuses now: a plain write would wait for it, and show as if it were saved. */
function renameStore(storeId: string, name: string): Promise<unknown> {
  const change = { name, updatedAt: new Date().toISOString() };
  const update = async (transaction: Transaction) => transaction.update(accountDoc("stores", storeId), change);
  // With a single attempt, a conflicting change makes the transaction fail at once, and the form
  // shows the error instead of retrying.
  return runTransaction(backendDb, update, { maxAttempts: 1 });
}
