import {
  type NotificationPermissionMeta,
  readNotificationPermissionMeta,
  writeNotificationPermissionMeta,
} from "./permissionRecord";
import {
  getNotificationCapabilities,
  type NotificationCapabilities,
  type PushPermission,
  readWebNotificationPermission,
} from "./push/capabilities";

/** The state of notices on this device, as a person reads it. */
interface NotificationPermissionSummary {
  /** The state is "native" inside the Android shell, which asks in its own way. */
  state: PushPermission | "native";
  title: string;
  message: string;
  /** True when the system's question can still be shown. */
  canRequest: boolean;
  meta: NotificationPermissionMeta;
  capabilities: NotificationCapabilities;
}

/** Returns the state without asking anything. Each screen has a history of its own, identified by `scope`. */
export function getNotificationPermissionSummary(scope?: string): NotificationPermissionSummary {
  const capabilities = getNotificationCapabilities();
  return { ...describeState(capabilities), meta: readNotificationPermissionMeta(scope), capabilities };
}

type PermissionText = Pick<NotificationPermissionSummary, "state" | "title" | "message" | "canRequest">;

function describeState({ nativeAndroid, permission, browserFamily }: NotificationCapabilities): PermissionText {
  if (nativeAndroid) return permission === "denied" ? BLOCKED_IN_ANDROID : OPEN_IN_ANDROID;
  if (permission !== "denied") return BROWSER_STATES[permission];
  const message = getBlockedNotificationHelp(browserFamily);
  return { state: permission, title: "Notificaciones bloqueadas", message, canRequest: false };
}

const BLOCKED_IN_ANDROID: PermissionText = {
  state: "denied",
  title: "Notificaciones nativas bloqueadas",
  message: "Activalas desde los permisos de Android para esta app.",
  canRequest: false,
};

const OPEN_IN_ANDROID: PermissionText = {
  state: "native",
  title: "Notificaciones nativas de Android",
  message: "Registra este dispositivo para recibir push reales desde la APK.",
  canRequest: true,
};

const BROWSER_STATES: Record<Exclude<PushPermission, "denied">, PermissionText> = {
  unsupported: {
    state: "unsupported",
    title: "Este navegador no soporta notificaciones",
    message: "Quorvi seguira mostrando avisos internos dentro de la app.",
    canRequest: false,
  },
  granted: {
    state: "granted",
    title: "Notificaciones activas",
    message: "Este dispositivo puede recibir avisos de Quorvi cuando el navegador lo permita.",
    canRequest: false,
  },
  default: {
    state: "default",
    title: "Activa notificaciones cuando quieras",
    message: "Quorvi solo pedira permiso despues de tocar el boton Activar notificaciones.",
    canRequest: true,
  },
};

const BLOCKED_HELP = "Abre la configuracion del sitio en tu navegador y cambia Notificaciones a Permitir.";

/** Where to find the setting in each browser. */
const BROWSER_HELP: Record<string, string> = {
  chrome: " En Chrome suele estar junto al candado de la barra de direcciones.",
  edge: " En Edge suele estar junto al candado de la barra de direcciones.",
  safari: " En Safari revisa Ajustes del sitio web o Notificaciones.",
  firefox: " En Firefox revisa Permisos del sitio.",
};

function getBlockedNotificationHelp(browserFamily = "unknown"): string {
  return BLOCKED_HELP + (BROWSER_HELP[browserFamily] ?? "");
}

interface PermissionAnswer extends Pick<NotificationPermissionSummary, "state" | "message"> {
  ok: boolean;
  permission: PushPermission;
  /** True when the system's question was shown. */
  requested: boolean;
}

/**
 * Asks for the permission. Call this only after a press, because browsers block sites permanently that ask by
 * themselves. Inside the Android shell, the shell asks.
 */
export async function requestDeviceNotificationPermission(scope?: string): Promise<PermissionAnswer> {
  const { state, message, canRequest, capabilities } = getNotificationPermissionSummary(scope);
  if (!canRequest) {
    return { ok: state === "granted", permission: capabilities.permission, state, requested: false, message };
  }
  const now = () => new Date().toISOString();
  if (!globalThis.Notification?.requestPermission) {
    writeNotificationPermissionMeta({ unsupportedAt: now() }, scope);
    const missing = "Notification.requestPermission no esta disponible.";
    return { ok: false, permission: "unsupported", state: "unsupported", requested: false, message: missing };
  }

  writeNotificationPermissionMeta({ lastPermissionRequestAt: now() }, scope);
  const answer = await Notification.requestPermission().catch(() => undefined);
  const permission = answer ?? readWebNotificationPermission();
  const isGranted = permission === "granted";
  const outcome = { ...(isGranted && { grantedAt: now() }), ...(permission === "denied" && { deniedAt: now() }) };
  writeNotificationPermissionMeta(outcome, scope);
  const result = isGranted ? "Permiso concedido." : "No se activaron las notificaciones.";
  return { ok: isGranted, permission, state: permission, requested: true, message: result };
}
