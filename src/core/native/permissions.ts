/*
 * Asks the shell for access to the camera and the photos, and turns its answer into a plain yes or
 * no. Both requests pass a fallback that counts as granted.
 */
import { registerPlugin } from "@capacitor/core";
import { callNativePlugin } from "./nativeBridge";

interface PermissionAnswer {
  granted?: boolean;
  state?: string;
}

interface DevicePermissionsPlugin {
  requestCamera(): Promise<PermissionAnswer>;
  requestPhotos(): Promise<PermissionAnswer>;
}

const QuorviDevicePermissions = registerPlugin<DevicePermissionsPlugin>("QuorviDevicePermissions");

/** In a browser the camera itself asks, so there is nothing to refuse here. */
const ASKED_LATER: PermissionAnswer = { granted: true };

export async function requestNativeCameraPermission(): Promise<boolean> {
  return isGranted(await callNativePlugin(() => QuorviDevicePermissions.requestCamera(), ASKED_LATER));
}

export async function requestNativePhotoLibraryPermission(): Promise<boolean> {
  return isGranted(await callNativePlugin(() => QuorviDevicePermissions.requestPhotos(), ASKED_LATER));
}

/**
 * Either field is enough, so { state: "granted" } passes. An answer with neither, such as {}, is a
 * refusal.
 */
function isGranted({ granted, state }: PermissionAnswer): boolean {
  return Boolean(granted) || state === "granted";
}
