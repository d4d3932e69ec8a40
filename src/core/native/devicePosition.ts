export interface DevicePosition {
  latitude: number;
  longitude: number;
  /** By how many metres the position may be wrong. */
  accuracyMeters: number;
}

export type PositionRefusal = "unsupported" | "denied" | "unavailable" | "timeout" | "unknown";

export class PositionError extends Error {
  constructor(
    readonly reason: PositionRefusal,
    cause?: unknown,
  ) {
    super(`position-${reason}`, { cause });
  }
}

/** Refusals by the codes that browsers give. */
const REFUSALS: readonly (PositionRefusal | undefined)[] = [undefined, "denied", "unavailable", "timeout"];

const OPTIONS: PositionOptions = { enableHighAccuracy: true, timeout: 12_000, maximumAge: 60_000 };

/** Where the device is. The browser asks its owner first. Fails with a `PositionError`. */
export async function readDevicePosition(): Promise<DevicePosition> {
  const service = navigator.geolocation as Geolocation | undefined;
  if (!service) throw new PositionError("unsupported");
  try {
    const { coords } = await new Promise<GeolocationPosition>((resolve, reject) =>
      service.getCurrentPosition(resolve, reject, OPTIONS),
    );
    return { latitude: coords.latitude, longitude: coords.longitude, accuracyMeters: coords.accuracy };
  } catch (failure) {
    const { code = 0 } = failure as Partial<GeolocationPositionError>;
    throw new PositionError(REFUSALS[code] ?? "unknown", failure);
  }
}
