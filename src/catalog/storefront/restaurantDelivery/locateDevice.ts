/*
 * Reads the device's position and replaces a failure with a Spanish text that can be shown to the
 * guest.
 */
import { PositionError, type PositionRefusal, readDevicePosition } from "../../../core/native/devicePosition";
import type { GuestPoint } from "../../../restaurant/delivery/deliveryQuote";

const REFUSALS: Readonly<Record<PositionRefusal, string>> = {
  unsupported: "Este navegador no permite solicitar la ubicación.",
  denied: "No se concedió el permiso. Puedes activarlo desde el navegador e intentar de nuevo.",
  unavailable: "No pudimos determinar tu ubicación. Revisa que el GPS esté activo.",
  timeout: "La ubicación tardó demasiado. Acércate a una ventana e intenta nuevamente.",
  unknown: "No pudimos obtener tu ubicación en este dispositivo.",
};

/** Returns the guest's position. If that fails, the error's text says what they can do about it. */
export async function locateDevice(): Promise<GuestPoint> {
  try {
    // Without the await, a rejected promise would bypass the catch below.
    return await readDevicePosition();
  } catch (failure) {
    // Any other kind of error gets the general text, and the original failure stays available as
    // the cause.
    const reason = failure instanceof PositionError ? failure.reason : "unknown";
    throw new Error(REFUSALS[reason], { cause: failure });
  }
}
