import { createStore, type StoreApi } from "zustand/vanilla";
import type { DeviceRequest } from "../../core/rules/deviceRequests";

/** What an administrator sees of a store's devices, and the code and QR code that were created for the next one. */
export interface DeviceAccess {
  requests: DeviceRequest[];
  requestsLoading: boolean;
  requestsError: string;
  refreshCount: number;
  /** The ids of requests whose answer is being sent to the cloud. */
  answeringRequestIds: string[];

  codeLoading: boolean;
  codeError: string;
  accessCode: string;
  /** The time when the code expires. Empty when the cloud doesn't give one. */
  accessCodeExpiresAt: string;
  accessCodeMaxUses: number;

  qrLoading: boolean;
  qrError: string;
  qrImage: string;
  qrExpiresAt: string;
  qrMaxUses: number;
}

const emptyDeviceAccess: DeviceAccess = {
  requests: [],
  requestsLoading: false,
  requestsError: "",
  refreshCount: 0,
  answeringRequestIds: [],
  codeLoading: false,
  codeError: "",
  accessCode: "",
  accessCodeExpiresAt: "",
  accessCodeMaxUses: 1,
  qrLoading: false,
  qrError: "",
  qrImage: "",
  qrExpiresAt: "",
  qrMaxUses: 1,
};

const accessByStore = new Map<string, StoreApi<DeviceAccess>>();

/**
 * Returns the state for a store. It lasts as long as the page, so people who return to the screen find the same code,
 * and never that of another store.
 */
export function getDeviceAccess(storeId: string): StoreApi<DeviceAccess> {
  const access = accessByStore.get(storeId) ?? createStore(() => emptyDeviceAccess);
  accessByStore.set(storeId, access);
  return access;
}
