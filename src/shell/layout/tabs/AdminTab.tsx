import { runTransaction, type Transaction } from "firebase/firestore";
import { type FormEvent, useMemo, useState } from "react";
import { AdministrationPanel } from "../../../admin/AdministrationPanel";
import { DeviceAccessPanel } from "../../../admin/deviceAccess/DeviceAccessPanel";
import type { DevicePreferences } from "../../../admin/settings/storeSettingsForm";
import { accountDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { backendDb } from "../../../core/backend/backendDb";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { hasProfilePermission } from "../../../core/rules/permissions";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { profileInviteClient } from "../../access/profileInviteClient";
import { updateStoreInState } from "../../actions/record";
import { setNightModeEnabled, setStoreDisplayColor, setTextScale } from "../../services/appearance";
import { setConfirmDialog, showNotification } from "../../services/notices";
import { adminSettingsRequest, answerScreenRequests } from "../../settings/screenRequests";
import { useDeviceAppearance } from "../../state/appearance";
import { useCollections } from "../../state/collections";
import { getCurrentAccess } from "../../state/currentAccess";
import { setActiveTab, useNavigation } from "../../state/navigation";
import { useOpenStore } from "../../state/openStore";
import { useSession } from "../../state/session";

export default function AdminTab() {
  const { store, profile, flags } = useOpenStore();
  const stores = useCollections((collections) => collections.stores);
  const appearance = useDeviceAppearance();
  const administrationReturns = useNavigation((navigation) => navigation.administrationReturns);
  const device = useMemo<DevicePreferences>(() => {
    const { nightModeEnabled, primaryColor, textScale } = appearance;
    return { darkModeEnabled: nightModeEnabled, primaryColor, textScale };
  }, [appearance]);
  if (!store || !profile) return null;
  return (
    <AdministrationPanel
      store={store}
      stores={stores}
      device={device}
      access={{ canEditSettings: flags.canEditStoreSettings }}
      scrollToOptionsSignal={administrationReturns}
      answerSettingsRequests={answerSettingsRequests}
      onStoreSaved={showSavedStore}
      onDevicePreferencesChange={keepDevicePreferences}
      onExitAdministration={leaveAdministration}
      showNotification={showNotification}
      setConfirmDialog={setConfirmDialog}
    >
      {flags.isMatrixAdmin && <StoreNameForm store={store} />}
      {hasProfilePermission(profile, "profiles_manage") && (
        <DeviceAccessPanel
          store={store}
          adminProfileId={profile.id}
          client={profileInviteClient}
          showNotification={showNotification}
          setConfirmDialog={setConfirmDialog}
        />
      )}
    </AdministrationPanel>
  );
}

const answerSettingsRequests = (open: (section: string) => void) => answerScreenRequests(adminSettingsRequest, open);

const showSavedStore = (storeId: string, changes: object) =>
  updateStoreInState(storeId, (store) => ({ ...store, ...changes }));

function keepDevicePreferences({ darkModeEnabled, primaryColor, textScale }: DevicePreferences): void {
  setNightModeEnabled(darkModeEnabled);
  setStoreDisplayColor(primaryColor);
  setTextScale(textScale);
}

function leaveAdministration(): void {
  const { restaurantMode } = getCurrentAccess(useSession.getState(), useCollections.getState());
  setActiveTab(restaurantMode ? "restaurantHome" : "pos");
}

function StoreNameForm({ store }: { store: StoreRecord }) {
  /** Undefined until somebody types: the field then follows the store. */
  const [typedName, setTypedName] = useState<string>();
  const [progress, setProgress] = useState<"idle" | "saving" | "failed">("idle");
  const name = typedName ?? store.name ?? "";

  const save = async (event: FormEvent) => {
    event.preventDefault();
    setProgress("saving");
    try {
      await awaitCloudWrite(() => renameStore(store.id, name.trim()));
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
  return runTransaction(backendDb, update, { maxAttempts: 1 });
}
