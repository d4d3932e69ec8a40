import { drawRandomCharacters } from "../rules/codes";
import { toText } from "../rules/text";
import { readStored, readStoredJson, writeStored } from "../runtime/deviceStorage";
import { redactDiagnosticText, sanitizeDiagnosticContext } from "./redaction";

/**
 * The application's one logger. Nothing leaves the device: the last events wait, redacted, for a person who copies them
 * into a report for support. They lie in both storages, so that they survive a reload and a restored tab.
 */
export type DiagnosticLevel = "debug" | "info" | "warn" | "error" | "critical";

export interface DiagnosticEvent {
  diagnosticId: string;
  level: DiagnosticLevel;
  message: string;
  context: unknown;
  route: DiagnosticRoute;
  online?: boolean;
  timestamp: string;
}

interface DiagnosticRoute {
  path: string;
  /** Names only: values can name people and orders. */
  queryKeys: string[];
  hashPresent?: boolean;
}

/** Raised on the window for errors that the application itself reported. */
export const DIAGNOSTIC_ERROR_EVENT = "quorvi:diagnostic-error";

const RING_KEY = "quorvi-diagnostic-buffer-v1";
const LAST_EVENT_KEY = "quorvi-diagnostic-last-event-v1";
const RING_SIZE = 60;
const STORAGES = ["localStorage", "sessionStorage"] as const;

const ring = loadRing();

export const quorviLogger = {
  debug(message: unknown, context: unknown = {}) {
    const event = recordDiagnosticEvent("debug", message, context);
    if (readStored("quorviDebugObservability") === "1") console.debug("[Quorvi]", event.message, event.context);
    return event;
  },
  info(message: unknown, context: unknown = {}) {
    return recordDiagnosticEvent("info", message, context);
  },
  warn(message: unknown, context: unknown = {}) {
    const event = recordDiagnosticEvent("warn", message, context);
    console.warn("[Quorvi]", event.message, event.context);
    return event;
  },
  error(message: unknown, context: unknown = {}) {
    const event = recordDiagnosticEvent("error", message, context);
    console.error("[Quorvi]", event.message, event.context);
    return event;
  },
  critical(message: unknown, context: unknown = {}) {
    const event = recordDiagnosticEvent("critical", message, context);
    console.error("[Quorvi critical]", event.message, event.context);
    return event;
  },
};

export function recordDiagnosticEvent(
  level: DiagnosticLevel = "info",
  message: unknown = "",
  context: unknown = {},
): DiagnosticEvent {
  const event: DiagnosticEvent = {
    diagnosticId: createDiagnosticId(),
    level,
    message: redactDiagnosticText(message),
    context: sanitizeDiagnosticContext(context ?? {}),
    route: getDiagnosticRoute(),
    online: globalThis.navigator?.onLine,
    timestamp: new Date().toISOString(),
  };
  ring.push(event);
  ring.splice(0, ring.length - RING_SIZE);
  const ringText = JSON.stringify(ring);
  const eventText = JSON.stringify(event);
  for (const area of STORAGES) {
    writeStored(RING_KEY, ringText, area);
    writeStored(LAST_EVENT_KEY, eventText, area);
  }
  if ((level === "error" || level === "critical") && !isFromConsole(event.context)) announce(event);
  return event;
}

export function getDiagnosticEvents(): DiagnosticEvent[] {
  return [...ring];
}

export function getDiagnosticRoute(): DiagnosticRoute {
  if (typeof window === "undefined") return { path: "", queryKeys: [] };
  const { pathname, search, hash } = window.location;
  const queryKeys = [...new URLSearchParams(search).keys()].slice(0, 12);
  return { path: pathname || "/", queryKeys, hashPresent: hash !== "" };
}

/** The events of the page before: this tab's, and those of the tab that wrote last. */
function loadRing(): DiagnosticEvent[] {
  const events = new Map<string, DiagnosticEvent>();
  for (const area of STORAGES) {
    const stored = readStoredJson(RING_KEY, area);
    for (const event of Array.isArray(stored) ? (stored as DiagnosticEvent[]) : []) {
      const key = event?.diagnosticId || [event?.timestamp, event?.level, event?.message].join(":");
      if (event && !events.has(key)) events.set(key, event);
    }
  }
  // Events of the same moment stay in the order in which they were recorded.
  const compare = (a: string, b: string) => Number(a > b) - Number(a < b);
  return [...events.values()].sort((a, b) => compare(a.timestamp, b.timestamp)).slice(-RING_SIZE);
}

function createDiagnosticId(): string {
  // Pages opened over plain HTTP in the local network have no UUIDs.
  const id = globalThis.crypto?.randomUUID?.() ?? `${Date.now().toString(36)}-${drawRandomCharacters(8)}`;
  return `diag-${id.slice(0, 48)}`;
}

function isFromConsole(context: unknown): boolean {
  const source = typeof context === "object" && context !== null && "source" in context ? context.source : "";
  return toText(source).trim().startsWith("console.");
}

function announce({ diagnosticId, level, timestamp }: DiagnosticEvent): void {
  try {
    window.dispatchEvent(new CustomEvent(DIAGNOSTIC_ERROR_EVENT, { detail: { diagnosticId, level, timestamp } }));
  } catch {
    // Without a page there is nobody to tell.
  }
}
