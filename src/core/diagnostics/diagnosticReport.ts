import { writeStored } from "../runtime/deviceStorage";
import { APP_NAME, APP_VERSION, BUILD_ID, OBSERVABILITY_VERSION } from "../settings/buildInfo";
import { getGestureTraces, persistGestureTraces } from "./gestureTrace";
import { getDiagnosticEvents, getDiagnosticRoute } from "./quorviLogger";
import { sanitizeDiagnosticContext } from "./redaction";
import { getSlowOperations } from "./slowOperations";

const LAST_EXPORT_KEY = "quorvi-diagnostic-last-export-v1";

/** The technical report that a person copies and sends to support. It leaves the device in no other way. */
function buildDiagnosticReport(context: object = {}) {
  const { navigator } = globalThis;
  return {
    app: APP_NAME,
    appVersion: APP_VERSION,
    buildId: BUILD_ID || "local",
    observabilityVersion: OBSERVABILITY_VERSION,
    timestamp: new Date().toISOString(),
    route: getDiagnosticRoute(),
    online: navigator?.onLine,
    userAgent: (navigator?.userAgent ?? "").slice(0, 240),
    language: navigator?.language,
    viewport: describeViewport(),
    serviceWorker:
      navigator && "serviceWorker" in navigator
        ? { supported: true, controller: navigator.serviceWorker.controller !== null }
        : { supported: false },
    memory: describeMemory(),
    recentEvents: getDiagnosticEvents().slice(-20),
    gestureTraces: getGestureTraces().slice(-80),
    slowOperations: getSlowOperations()
      .slice(-10)
      .map((operation) => ({ ...operation, context: sanitizeDiagnosticContext(operation.context) })),
    debugSummary: describeCloudUse(),
    context: sanitizeDiagnosticContext({ ...describeOpenPage(), ...context }),
  };
}

/** The address names it, also after an error that left nothing else on the screen. */
function describeOpenPage(): { activeTab?: string } {
  const activeTab = new URLSearchParams(globalThis.window?.location.search).get("open");
  return activeTab ? { activeTab } : {};
}

export function getDiagnosticReportText(context: object = {}): string {
  return JSON.stringify(buildDiagnosticReport(context), null, 2);
}

/** Rejects when the clipboard refuses: the person is told, and nothing else is tried behind their back. */
export async function copyDiagnosticReport(context: object = {}): Promise<string> {
  const text = getDiagnosticReportText(context);
  persistGestureTraces();
  writeStored(LAST_EXPORT_KEY, text);
  if (typeof globalThis.navigator?.clipboard?.writeText === "function") await navigator.clipboard.writeText(text);
  else if (typeof document !== "undefined") copyWithCommand(text);
  return text;
}

/** Pages opened over plain HTTP in the local network have no clipboard, but the old command works. */
function copyWithCommand(text: string): void {
  const area = document.createElement("textarea");
  area.value = text;
  area.readOnly = true;
  area.style.cssText = "position:fixed;opacity:0";
  document.body.append(area);
  area.select();
  try {
    if (!document.execCommand("copy")) throw new Error("clipboard-refused");
  } finally {
    area.remove();
  }
}

function describeViewport() {
  if (typeof window === "undefined") return null;
  const { innerWidth, innerHeight, devicePixelRatio } = window;
  return { width: innerWidth, height: innerHeight, devicePixelRatio };
}

/** The counters of the signed-in application, once support has switched them on. */
function describeCloudUse(): object | undefined {
  const summary = globalThis.window?.quorviFirestoreDebugSummary?.();
  if (!summary) return undefined;
  // Each by itself: all of them together are more than a context may hold.
  return Object.fromEntries(
    Object.entries(summary).map(([name, figures]) => [name, sanitizeDiagnosticContext(figures)]),
  );
}

/** Only some browsers tell. */
function describeMemory(): unknown {
  const memory = "memory" in performance ? (performance.memory as Record<string, number>) : undefined;
  if (!memory) return null;
  const { jsHeapSizeLimit, totalJSHeapSize, usedJSHeapSize } = memory;
  return { jsHeapSizeLimit, totalJSHeapSize, usedJSHeapSize };
}
