import type { DeviceRequest } from "../../core/rules/deviceRequests";

const timeStyle = new Intl.DateTimeFormat("es-CO", {
  day: "numeric",
  month: "short",
  hour: "2-digit",
  minute: "2-digit",
  hourCycle: "h23",
});

/** Formats a time of the cloud in the device's time zone. A text that isn't a time is returned unchanged. */
export function formatDeviceTime(time: string | undefined, missing: string): string {
  if (!time) return missing;
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? time : timeStyle.format(date);
}

const ACCESS_METHODS: Record<string, string> = {
  code: "Código temporal",
  qr: "QR cercano",
  link: "Enlace",
  invite: "Enlace",
};

export function getAccessMethodLabel({ accessMethod }: DeviceRequest): string {
  return (accessMethod && ACCESS_METHODS[accessMethod]) || "Acceso sin Google";
}

export function getRequesterName({ requesterName }: DeviceRequest): string {
  return requesterName || "Persona sin nombre";
}

/** Describes the last time that somebody guessed at a PIN on the device. Empty when nobody did. */
export function describeLock({ lockedProfileName, lockedAt }: DeviceRequest): string {
  return lockedAt ? `Demasiadas claves equivocadas para ${lockedProfileName}: ${formatDeviceTime(lockedAt, "")}` : "";
}

export function describeOpenProfile({ openProfileName }: DeviceRequest): string {
  return openProfileName ? `Perfil abierto: ${openProfileName}` : "Ningún perfil abierto";
}
