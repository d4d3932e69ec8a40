/*
 * Shows the panel for a team's devices against a client that keeps its requests in memory. The
 * panel reads and changes the requests through that client, while its notifications and
 * confirmations go up into the state here and down again into the dialog.
 */
import { useState } from "react";
import { DeviceAccessPanel } from "../src/admin/deviceAccess/DeviceAccessPanel";
import type { DeviceAccessClient } from "../src/admin/deviceAccess/deviceAccessActions";
import type { DeviceRequest } from "../src/core/rules/deviceRequests";
import { type ConfirmRequest, GlobalConfirmDialog } from "../src/ui/feedback/GlobalConfirmDialog";
import type { Notification } from "../src/ui/feedback/notification";

const STORE = { id: "kit", name: "Café Alma" };

/** Stands in for the cloud, with the requests of two devices. */
function createPageClient(): DeviceAccessClient {
  // Negative minutes lie in the past: -2 is two minutes ago and -40,000 almost 28 days.
  const minutesFromNow = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();
  // Approving and rejecting assign a new array instead of changing this one, so a list that was
  // handed out earlier stays as it was. The first request has no status until it is approved.
  let requests: DeviceRequest[] = [
    {
      requestId: "laura",
      requesterName: "Laura Gómez",
      deviceLabel: "Chrome en Android",
      accessMethod: "code",
      requestedAt: minutesFromNow(-2),
    },
    {
      requestId: "caja",
      requesterName: "Tableta de la caja",
      deviceLabel: "Safari en iPad",
      accessMethod: "qr",
      status: "approved",
      approvedAt: minutesFromNow(-40_000),
      lastAccessAt: minutesFromNow(-30),
    },
  ];
  return {
    // The code stays the same, but its ten minutes count from each call.
    createAccessCode: async () => ({ code: "K7M2QX", expiresAt: minutesFromNow(10) }),
    createQrSession: async () => ({ qrPayload: "quorvi-profile-qr:componentes", expiresAt: minutesFromNow(5) }),
    listDeviceRequests: async () => ({ requests }),
    approveDevice: async ({ requestId }) => {
      const approval = { status: "approved", approvedAt: minutesFromNow(0) } as const;
      // An unknown id changes nothing, and the call still resolves.
      requests = requests.map((request) => (request.requestId === requestId ? { ...request, ...approval } : request));
    },
    rejectDevice: async ({ requestId }) => {
      requests = requests.filter((request) => request.requestId !== requestId);
    },
  };
}

export function DeviceAccess() {
  // React calls the function once and keeps its client. A client made on each render would bring
  // rejected devices back.
  const [client] = useState(createPageClient);
  const [notification, setNotification] = useState<Notification | null>(null);
  const [confirmDialog, setConfirmDialog] = useState<ConfirmRequest | null>(null);
  return (
    <section aria-label="Dispositivos del equipo">
      <DeviceAccessPanel
        store={STORE}
        profileCount={1}
        adminProfileId="kit"
        client={client}
        showNotification={(msg, type) => setNotification({ msg, type })}
        setConfirmDialog={setConfirmDialog}
      />
      <GlobalConfirmDialog
        confirmDialog={confirmDialog}
        setConfirmDialog={setConfirmDialog}
        notification={notification}
        setNotification={setNotification}
      />
    </section>
  );
}
