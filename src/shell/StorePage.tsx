import { signOut } from "firebase/auth";
import { runTransaction, type Transaction } from "firebase/firestore";
import { LogOut, Store, WifiOff } from "lucide-react";
import { type FormEvent, useState } from "react";
import { ownerDoc } from "../core/backend/accountPaths";
import { backendAuth } from "../core/backend/backendAuth";
import { backendDb } from "../core/backend/backendDb";
import { withTimeout } from "../core/runtime/timeLimits";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../ui/controls/QuorviButtons";
import { QuorviTextField } from "../ui/controls/QuorviFields";
import { type StoreState, type StoreSummary, useFirstStore } from "./useFirstStore";

const SAVE_LIMIT_MS = 10_000;

const NOTICES: Record<Exclude<StoreState["status"], "ready">, string> = {
  loading: "Abriendo tu tienda…",
  missing: "Esta cuenta todavía no tiene una tienda.",
  failed: "No se pudo abrir la tienda. Se intentará de nuevo cuando haya conexión.",
};

export default function StorePage({ ownerUid }: { ownerUid: string }) {
  const state = useFirstStore(ownerUid);
  return (
    <main className="mx-auto flex min-h-dvh max-w-md flex-col gap-4 p-4">
      {state.status === "ready" ? (
        <>
          <StoreHeading store={state.store} />
          {state.isFromDevice && (
            <p className="flex items-center gap-2 rounded-control bg-warn-ground px-3 py-2 text-warn">
              <WifiOff size={16} aria-hidden />
              Sin conexión: así estaba la tienda la última vez.
            </p>
          )}
          <StoreNameForm ownerUid={ownerUid} store={state.store} />
        </>
      ) : (
        <p role="status" className="py-8 text-center text-muted">
          {NOTICES[state.status]}
        </p>
      )}
      <QuorviSecondaryButton onClick={() => signOut(backendAuth)} icon={LogOut} className="mt-auto">
        Salir
      </QuorviSecondaryButton>
    </main>
  );
}

function StoreHeading({ store }: { store: StoreSummary }) {
  return (
    <header className="flex items-center gap-3 border-line border-b pb-4">
      <span className="grid size-11 shrink-0 place-items-center rounded-control bg-brand text-on-brand">
        <Store size={21} aria-hidden />
      </span>
      <div className="min-w-0">
        <h1 className="truncate font-semibold text-title">{store.name}</h1>
        <p className="truncate text-muted text-small">{store.address}</p>
      </div>
    </header>
  );
}

function StoreNameForm({ ownerUid, store }: { ownerUid: string; store: StoreSummary }) {
  /** Undefined until somebody types: the field then follows the store. */
  const [typedName, setTypedName] = useState<string>();
  const [progress, setProgress] = useState<"idle" | "saving" | "failed">("idle");
  const name = typedName ?? store.name;

  const save = async (event: FormEvent) => {
    event.preventDefault();
    setProgress("saving");
    try {
      await withTimeout(renameStore(ownerUid, store.id, name.trim()), SAVE_LIMIT_MS);
      setTypedName(undefined);
      setProgress("idle");
    } catch {
      setProgress("failed");
    }
  };

  return (
    <form onSubmit={save} className="flex items-end gap-2">
      <QuorviTextField
        id="store-name"
        label="Nombre de la tienda"
        value={name}
        onChange={(event) => setTypedName(event.target.value)}
        error={progress === "failed" ? "No se guardó. Revisa la conexión e intenta de nuevo." : ""}
        className="flex-1"
      />
      <QuorviPrimaryButton
        type="submit"
        loading={progress === "saving"}
        disabled={!name.trim() || name.trim() === store.name}
      >
        Guardar
      </QuorviPrimaryButton>
    </form>
  );
}

/** In a transaction, which the cloud takes or refuses now: a plain write would wait for it, and show as if it were saved. */
function renameStore(ownerUid: string, storeId: string, name: string): Promise<unknown> {
  const change = { name, updatedAt: new Date().toISOString() };
  const update = async (transaction: Transaction) => transaction.update(ownerDoc(ownerUid, "stores", storeId), change);
  return runTransaction(backendDb, update, { maxAttempts: 1 });
}
