import type { GuestPoint } from "../../../restaurant/delivery/deliveryQuote";

const REFUSALS = new Map([
  [1, "No se concedió el permiso. Puedes activarlo desde el navegador e intentar de nuevo."],
  [2, "No pudimos determinar tu ubicación. Revisa que el GPS esté activo."],
  [3, "La ubicación tardó demasiado. Acércate a una ventana e intenta nuevamente."],
]);

/** Where the device is. Fails with what its owner can do about it. */
export async function locateDevice(): Promise<GuestPoint> {
  const service = navigator.geolocation as Geolocation | undefined;
  if (!service) throw new Error("Este navegador no permite solicitar la ubicación.");
  const options = { enableHighAccuracy: true, timeout: 12_000, maximumAge: 60_000 };
  try {
    const position = await new Promise<GeolocationPosition>((resolve, reject) =>
      service.getCurrentPosition(resolve, reject, options),
    );
    const { latitude, longitude, accuracy } = position.coords;
    return { latitude, longitude, accuracyMeters: accuracy };
  } catch (failure) {
    const reason = REFUSALS.get((failure as Partial<GeolocationPositionError>).code ?? 0);
    throw new Error(reason ?? "No pudimos obtener tu ubicación en este dispositivo.", { cause: failure });
  }
}
