/*
 * Draws the active store for the profile in use, both worked out from the session and the
 * collections. What else appears depends on who is looking: the name form needs a matrix
 * administrator, the device panel a profile with the `profiles_manage` permission. The parts take
 * the store as a prop and keep no copy of it. Renaming goes straight to the cloud, and the form
 * holds only what is being typed and how the saving went.
 */
import { runTransaction, type Transaction } from "firebase/firestore";
import { Lock, LogOut, WifiOff } from "lucide-react";
import { type FormEvent, useState } from "react";
import { DeviceAccessPanel } from "../admin/deviceAccess/DeviceAccessPanel";
import { getAccountDataOwner } from "../core/backend/accountDataOwner";
import { accountDoc } from "../core/backend/accountPaths";
import { awaitCloudWrite } from "../core/backend/awaitedWrites";
import { backendDb } from "../core/backend/backendDb";
import type { StoreRecord } from "../core/rules/accountRecords";
import { hasProfilePermission } from "../core/rules/permissions";
import { getProfileDisplayName } from "../core/rules/profiles";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../ui/controls/QuorviButtons";
import { QuorviTextField } from "../ui/controls/QuorviFields";
import { GuidesPdfProgressToast } from "../ui/feedback/GuidesPdfProgressToast";
import { profileInviteClient } from "./access/profileInviteClient";
import { disconnectDevice, lockCurrentProfile } from "./actions/device";
import { StoreLogo } from "./layout/StoreLogo";
import { ProfileAvatar } from "./profiles/ProfileAvatar";
import { setConfirmDialog, showNotification } from "./services/notices";
import { useCollections } from "./state/collections";
import { useSession } from "./state/session";
import { getActiveStore, getEffectiveProfile, isMatrixAdmin } from "./state/storeViews";
import { useLiveStore } from "./useLiveStore";

export default function StorePage() {
  const session = useSession();
  const collections = useCollections();
  const store = getActiveStore(session, collections);
  const profile = getEffectiveProfile(session, collections);
  // Everything below reads `store.id` or `profile.id`, so nothing is drawn until both are found.
  if (!store || !profile) return null;
  return (
    <main className="mx-auto flex min-h-dvh max-w-4xl flex-col gap-6 p-4">
      <GuidesPdfProgressToast />
      <StoreHeading store={store} />
      {isMatrixAdmin(session) && <StoreNameForm store={store} />}
      {hasProfilePermission(profile, "profiles_manage") && (
        <DeviceAccessPanel
          store={store}
          adminProfileId={profile.id}
          client={profileInviteClient}
          showNotification={showNotification}
          setConfirmDialog={setConfirmDialog}
        />
      )}
      <footer className="mt-auto flex items-center gap-3 border-line border-t pt-4">
        <ProfileAvatar profile={profile} />
        <span className="min-w-0 flex-1 truncate font-medium">{getProfileDisplayName(profile)}</span>
        <QuorviSecondaryButton onClick={lockCurrentProfile} icon={Lock}>
          Bloquear
        </QuorviSecondaryButton>
        <QuorviSecondaryButton onClick={disconnectDevice} icon={LogOut}>
          Salir
        </QuorviSecondaryButton>
      </footer>
    </main>
  );
}

function StoreHeading({ store }: { store: StoreRecord }) {
  // The result decides only about the notice below. Name and address come from the prop and are
  // shown either way.
  const isCurrent = useLiveStore(getAccountDataOwner(), store.id);
  return (
    <>
      <header className="flex items-center gap-3 border-line border-b pb-4">
        <StoreLogo store={store} className="size-11 shrink-0" />
        <div className="min-w-0">
          <h1 className="truncate font-semibold text-title">{store.name}</h1>
          <p className="truncate text-muted text-small">{store.address}</p>
        </div>
      </header>
      {!isCurrent && (
        <p className="flex items-center gap-2 rounded-control bg-warn-ground px-3 py-2 text-warn">
          <WifiOff size={16} aria-hidden />
          Sin conexión: así estaba la tienda la última vez.
        </p>
      )}
    </>
  );
}

function StoreNameForm({ store }: { store: StoreRecord }) {
  /** Undefined until somebody types: the field then follows the store. */
  const [typedName, setTypedName] = useState<string>();
  // One value instead of two flags, so the form can't be saving and failed at once. Typing doesn't
  // clear a failure; the next submit does.
  const [progress, setProgress] = useState<"idle" | "saving" | "failed">("idle");
  // With a store named "Centro", the field shows "Centro" until somebody types. A field that was
  // emptied stays empty, because `??` falls back only on undefined or null.
  const name = typedName ?? store.name ?? "";

  const save = async (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    setProgress("saving");
    try {
      // The name is trimmed here as in the button's check, so "Centro " counts as unchanged for a
      // store named "Centro".
      await awaitCloudWrite(() => renameStore(store.id, name.trim()));
      // Dropped only after the write succeeded, so that the field follows the store again. After a
      // failure the typed name stays, ready for another try.
      setTypedName(undefined);
      setProgress("idle");
    } catch {
      setProgress("failed");
    }
  };

  return (
    <form onSubmit={save} className="flex flex-col gap-2">
      <QuorviTextField
        id="store-name"
        label="Nombre de la tienda"
        value={name}
        onChange={(event) => setTypedName(event.target.value)}
        error={progress === "failed" ? "No se guardó. Revisa la conexión e intenta de nuevo." : ""}
      />
      <QuorviPrimaryButton
        type="submit"
        loading={progress === "saving"}
        disabled={!name.trim() || name.trim() === store.name}
        className="self-end"
      >
        Guardar
      </QuorviPrimaryButton>
    </form>
  );
}

/** In a transaction, which the cloud takes or refuses now: a plain write would wait for it, and show as if it were saved. */
function renameStore(storeId: string, name: string): Promise<unknown> {
  // The time is the device's own, written as UTC text.
  const change = { name, updatedAt: new Date().toISOString() };
  // Only these two fields change. Firestore refuses an update of a document that doesn't exist, so
  // a rename can't create a store.
  const update = async (transaction: Transaction) => transaction.update(accountDoc("stores", storeId), change);
  // With a single attempt, a failed transaction isn't run again: the promise rejects, and `save`
  // shows the failure.
  return runTransaction(backendDb, update, { maxAttempts: 1 });
}
