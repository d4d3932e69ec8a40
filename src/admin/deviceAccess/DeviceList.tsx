/*
 * Provides the frame and the row that the lists of pending and approved devices share.
 * `DeviceList` picks the requests of one status from the shared state and handles the refresh
 * button, the error, the loading text and the empty text. For each request it calls `children`,
 * which returns a `DeviceRow` with the texts and buttons of that list.
 */
import { RefreshCw } from "lucide-react";
import type { ReactNode } from "react";
import type { DeviceRequest } from "../../core/rules/deviceRequests";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { AccessBlock, AccessError } from "./AccessBlock";
import type { DeviceAccess } from "./deviceAccessState";
import { formatDeviceTime, getRequesterName } from "./deviceTexts";

export interface DeviceListProps {
  access: DeviceAccess;
  onRefresh: () => Promise<void>;
}

interface DeviceListContent extends DeviceListProps {
  title: string;
  text: string;
  emptyText: string;
  /**
   * The one status that this list shows. Requests with other statuses are left out.
   */
  status: DeviceRequest["status"];
  /**
   * Called once per request. `isBusy` is true while an answer for that very request is under way,
   * so other rows stay usable.
   */
  children: (request: DeviceRequest, isBusy: boolean) => ReactNode;
}

export function DeviceList({ access, onRefresh, title, text, emptyText, status, children }: DeviceListContent) {
  // Loading and error belong to the one list read from the cloud, so every `DeviceList` on the
  // screen shows them together.
  const { requestsLoading, requestsError, answeringRequestIds } = access;
  // A request without a status counts as pending. With statuses "approved", "revoked" and none,
  // the pending list gets one request, the approved list one, and the revoked one appears in
  // neither.
  const requests = access.requests.filter((request) => (request.status || "pending") === status);
  return (
    <AccessBlock
      title={requests.length ? `${title} (${requests.length})` : title}
      text={text}
      action={
        <QuorviSecondaryButton onClick={onRefresh} loading={requestsLoading} icon={RefreshCw} className="shrink-0">
          Actualizar
        </QuorviSecondaryButton>
      }
    >
      <AccessError text={requestsError} />
      {requests.length > 0 && (
        <ul className="flex flex-col divide-y divide-line">
          {requests.map((request) => (
            <li key={request.requestId} className="py-3 first:pt-0 last:pb-0">
              {children(request, answeringRequestIds.includes(request.requestId))}
            </li>
          ))}
        </ul>
      )}
      {/* After an error it isn't known whether the list is empty. */}
      {!requests.length && !requestsError && (
        <p className="text-muted">{requestsLoading ? "Buscando dispositivos…" : emptyText}</p>
      )}
    </AccessBlock>
  );
}

interface DeviceRowProps {
  request: DeviceRequest;
  /** Who works on the device. */
  profile?: string;
  /**
   * The caller supplies a fallback for a missing label, since this line is shown unconditionally.
   */
  device: string;
  /** What happened before the last access. */
  history: string;
  /** What an administrator should look into. */
  warning?: string;
  /** The buttons for the device. */
  children: ReactNode;
}

/**
 * The name and the last access come from the request itself, and the rest is worded by the caller.
 * Without a profile or a warning, its line is omitted.
 */
export function DeviceRow({ request, profile, device, history, warning, children }: DeviceRowProps) {
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-3">
      <div className="min-w-48 flex-1">
        <p className="font-semibold">{getRequesterName(request)}</p>
        {profile && <p>{profile}</p>}
        <p>{device}</p>
        <p className="text-muted text-small">
          {`${history} · Último acceso: ${formatDeviceTime(request.lastAccessAt, "sin registro")}`}
        </p>
        {warning && <p className="text-small text-warn">{warning}</p>}
      </div>
      <div className="flex gap-2">{children}</div>
    </div>
  );
}
