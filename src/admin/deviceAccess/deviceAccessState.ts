import { createStore, type StoreApi } from "zustand/vanilla";
import type { DeviceRequest } from "../../core/rules/deviceRequests";

/** What an administrator sees of a store's devices, and the code and QR code that were made for the next one. */
export interface DeviceAccess {
  requests: DeviceRequest[];
  requestsLoading: boolean;
  requestsError: string;
  refreshCount: number;
  /** Requests whose answer is on its way to the cloud. */
  answeringRequestIds: string[];

  codeLoading: boolean;
  codeError: string;
  accessCode: string;
  /** A time, or empty when the cloud names none. */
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

/** Lives as long as the page: whoever leaves the screen finds the same code when coming back, and no other store's. */
export function getDeviceAccess(storeId: string): StoreApi<DeviceAccess> {
  const access = accessByStore.get(storeId) ?? createStore(() => emptyDeviceAccess);
  accessByStore.set(storeId, access);
  return access;
}
