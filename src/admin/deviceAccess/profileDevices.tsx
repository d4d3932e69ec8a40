/*
 * Asks the cloud which devices are tied to a profile, lets the owner tick the ones that belong to
 * the store, and sends the ticked ids back. The lookup returns two functions that share one
 * mutable set of ids: the checkboxes change it while the question is on screen, and the save reads
 * it afterwards. So the question has to be answered before the save runs. When the lookup fails or
 * finds no devices, the same two functions come back, but the save does nothing.
 */
import { type ReactNode, useState } from "react";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { accountDataClient } from "../../core/backend/backendClients";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { DeviceOfProfile } from "../../core/rules/deviceRequests";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { describeOpenProfile, formatDeviceTime, getRequesterName } from "./deviceTexts";

/** The staff's devices that are refused once a profile is deleted. */
export interface ProfileDevices {
  /** Adds them to the question before the deletion, where the owner says which ones are the store's own. */
  addTo(question: string): ReactNode;
  /** Saves what the owner said. It has to be known before the profile is deleted, or all of them are refused. */
  save(): Promise<unknown>;
}

const UNREAD =
  "Los dispositivos del equipo donde fue el primer o el último perfil abierto tendrán que pedir acceso de nuevo.";

export async function findProfileDevices(profileId: string, stores: readonly StoreRecord[]): Promise<ProfileDevices> {
  const find = () =>
    awaitCloudWrite(() => accountDataClient.accountProfileListDevices<{ devices: DeviceOfProfile[] }>({ profileId }));
  const answer = await runWithBusyIndicator("Buscando dispositivos del equipo...", find).catch((error) => {
    console.warn("Devices of a profile not found:", error);
    return undefined;
  });
  // A failed lookup doesn't stop the deletion. The question then carries a general warning, and
  // there are no ids to save.
  if (!answer) return { addTo: (question) => `${question} ${UNREAD}`, save: async () => {} };
  const { devices } = answer;
  if (devices.length === 0) return { addTo: (question) => question, save: async () => {} };
  // Devices already marked as the store's own start ticked, so an owner who changes nothing keeps
  // them.
  const keptIds = new Set(devices.filter(({ belongsToStore }) => belongsToStore).map(({ requestId }) => requestId));
  return {
    addTo: (question) => (
      <div className="flex flex-col gap-3 text-left">
        <p>{question}</p>
        <DeviceChoice devices={devices} keptIds={keptIds} stores={stores} />
      </div>
    ),
    // The set is copied when the save runs, not when the question is built, so the latest ticks
    // are sent. If the owner removed every tick, an empty list is sent.
    save: () =>
      awaitCloudWrite(() => accountDataClient.accountProfileKeepDevices({ profileId, keptRequestIds: [...keptIds] })),
  };
}

interface DeviceChoiceProps {
  devices: readonly DeviceOfProfile[];
  /** Follows the ticks. The question's button reads it. */
  keptIds: Set<string>;
  stores: readonly StoreRecord[];
}

function DeviceChoice({ devices, keptIds, stores }: DeviceChoiceProps) {
  // React doesn't notice a change inside a Set. This copy of the ids is what draws the ticks
  // again, while the set itself stays the one that the save reads.
  const [shownIds, setShownIds] = useState<readonly string[]>([...keptIds]);
  const toggle = (id: string) => {
    // Set.delete returns false when the id wasn't there, so a missing id is added and a present
    // one removed. With a and b ticked, toggling a leaves b, and toggling a again gives b and a.
    if (!keptIds.delete(id)) keptIds.add(id);
    setShownIds([...keptIds]);
  };
  // The name is left out for an owner with a single store. An undefined name is filtered out
  // below, so no separator is left over.
  const nameStore = ({ storeId }: DeviceOfProfile) =>
    stores.length > 1 ? stores.find(({ id }) => id === storeId)?.name : undefined;
  return (
    <div className="flex flex-col gap-2">
      <p>Estos dispositivos del equipo tendrán que pedir acceso de nuevo, salvo los que conserves:</p>
      <ul className="flex flex-col divide-y divide-line rounded-control border border-line px-3">
        {devices.map((device) => (
          <li key={device.requestId} className="py-2">
            <p className="font-semibold text-ink">{getRequesterName(device)}</p>
            <p>{[nameStore(device), describeOpenProfile(device)].filter(Boolean).join(" · ")}</p>
            <p className="text-small">
              {`${device.deviceLabel || "Dispositivo"} · Último acceso: ${formatDeviceTime(device.lastAccessAt, "sin registro")}`}
            </p>
            <QuorviCheckbox
              checked={shownIds.includes(device.requestId)}
              onChange={() => toggle(device.requestId)}
              label="Es de la tienda: conservar el acceso"
              className="text-ink"
            />
          </li>
        ))}
      </ul>
    </div>
  );
}
