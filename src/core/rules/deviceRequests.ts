/** A device that asked a store for access, as the cloud lists it for the store's administrator. */
export interface DeviceRequest {
  requestId: string;
  requesterName?: string;
  deviceLabel?: string;
  status?: "pending" | "approved" | "rejected" | "revoked";
  accessMethod?: "code" | "qr" | "link";
  lastAccessAt?: string;
  approvedAt?: string;
  redeemedAt?: string;
  requestedAt?: string;
  updatedAt?: string;
  createdAt?: string;
  /** The profile that was last locked on the device because of wrong PINs, and when. */
  lockedProfileName?: string;
  lockedAt?: string;
  /** The profile that is open on the device. Missing while none is. */
  openProfileName?: string;
}

/** A device that is refused once a profile is deleted, unless the owner keeps it as the store's own. */
export interface DeviceOfProfile extends DeviceRequest {
  storeId: string;
  belongsToStore: boolean;
}

/**
 * The error code for a device that is still let in, but on which a profile has to be opened with its PIN: the last one has
 * another PIN, or `isDeleted` with the code says that it is gone.
 */
export const PROFILE_CLOSED = "profile_closed";

const INACTIVE_DEVICE_LIMIT_MS = 90 * 24 * 3_600_000;

/** Undefined when nothing says when the device was last here. */
function getDeviceLastAccessMs(request: Partial<DeviceRequest>): number | undefined {
  const { lastAccessAt, approvedAt, redeemedAt, requestedAt, updatedAt, createdAt } = request;
  const time = Date.parse(lastAccessAt || approvedAt || redeemedAt || requestedAt || updatedAt || createdAt || "");
  return Number.isNaN(time) ? undefined : time;
}

/** Devices that nobody uses any more lose their access: they may lie in somebody else's drawer. */
export function isInactiveApprovedDevice(request: Partial<DeviceRequest>, now = Date.now()): boolean {
  const lastAccess = getDeviceLastAccessMs(request);
  return request.status === "approved" && lastAccess !== undefined && now - lastAccess > INACTIVE_DEVICE_LIMIT_MS;
}
