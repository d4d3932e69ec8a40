import { type ReactNode, useEffect, useEffectEvent } from "react";
import { useStore } from "zustand";
import { getCloudTime } from "../../core/backend/cloudTime";
import type { DeviceRequest } from "../../core/rules/deviceRequests";
import { isRestaurantModeEnabled, type RestaurantStore } from "../../core/rules/restaurantMode";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import { AccessCodeBlock, NearbyQrBlock } from "./AccessTickets";
import { ApprovedDevices } from "./ApprovedDevices";
import { createDeviceAccessActions, type DeviceAccessServices } from "./deviceAccessActions";
import { type DeviceAccess, getDeviceAccess } from "./deviceAccessState";
import { getRequesterName } from "./deviceTexts";
import { PendingDevices } from "./PendingDevices";

interface DeviceAccessPanelProps extends Omit<DeviceAccessServices, "storeId"> {
  store: RestaurantStore & { id: string; name?: string };
  /** The size of the team. A profile that is deleted takes devices along. */
  profileCount: number;
  setConfirmDialog: (request: ConfirmRequest) => void;
  /** Further settings about how people sign in. */
  children?: ReactNode;
}

/** Manages the access of the staff's own devices to a store. Show it only to profiles that may manage the team. */
export function DeviceAccessPanel(props: DeviceAccessPanelProps) {
  const { store, profileCount, setConfirmDialog, children, ...services } = props;
  const access = useStore(getDeviceAccess(store.id));
  const actions = createDeviceAccessActions({ storeId: store.id, ...services });
  const isRestaurant = isRestaurantModeEnabled(store);

  const refresh = useEffectEvent(actions.refreshProfileDeviceRequests);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another store, profile or team has another list
  useEffect(() => void refresh(), [store.id, services.adminProfileId, profileCount]);
  useAwaitedDevice(access, actions.lookForDeviceRequests);

  const askToWithdraw = (request: DeviceRequest) =>
    setConfirmDialog({
      title: "Sacar dispositivo",
      msg: `${getRequesterName(request)} saldrá de ${store.name || "la tienda"} enseguida. Para volver tendrá que pedir acceso.`,
      confirmText: "Sacar",
      action: () => actions.rejectProfileDevice(request.requestId),
    });

  const ticket = { access, isRestaurant };
  const list = { access, onRefresh: actions.refreshProfileDeviceRequests };
  return (
    <div className="@container">
      <div className="grid grid-cols-1 items-start gap-4 @3xl:grid-cols-2">
        <Card>
          <AccessCodeBlock
            {...ticket}
            onCreate={actions.createProfileAccessCode}
            showNotification={services.showNotification}
          />
          <NearbyQrBlock {...ticket} onCreate={actions.createProfileQrSession} />
          {children}
        </Card>
        <div className="grid grid-cols-1 gap-4">
          <Card>
            <PendingDevices {...list} onApprove={actions.approveProfileDevice} onReject={actions.rejectProfileDevice} />
          </Card>
          <Card>
            <ApprovedDevices {...list} isRestaurant={isRestaurant} onWithdraw={askToWithdraw} />
          </Card>
        </div>
      </div>
    </div>
  );
}

/** Short enough for somebody who reads out the code and waits for the other device to ask. */
const LOOK_EVERY_MS = 4_000;

/** Reads the list anew as long as the code on the screen can be used, and once more after that. */
function useAwaitedDevice({ accessCode, accessCodeExpiresAt }: DeviceAccess, look: () => Promise<void>): void {
  const lookNow = useEffectEvent(look);
  useEffect(() => {
    const isUsable = () => accessCode !== "" && getCloudTime() < accessCodeExpiresAt;
    if (!isUsable()) return;
    let isLooking = false;
    const timer = setInterval(async () => {
      if (!isUsable()) clearInterval(timer);
      if (isLooking || document.hidden) return;
      isLooking = true;
      await lookNow();
      isLooking = false;
    }, LOOK_EVERY_MS);
    return () => clearInterval(timer);
  }, [accessCode, accessCodeExpiresAt]);
}

function Card({ children }: { children: ReactNode }) {
  return <div className="flex min-w-0 flex-col gap-8 rounded-card border border-line bg-surface p-4">{children}</div>;
}
