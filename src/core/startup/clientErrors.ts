import { type DiagnosticEvent, type DiagnosticLevel, recordDiagnosticEvent } from "../diagnostics/quorviLogger";
import { sanitizeDiagnosticContext } from "../diagnostics/redaction";
import { toText } from "../rules/text";

/** Turns every failure on the device into one diagnostic event, and catches those that nobody handled. */
interface ClientErrorReport {
  errorName: string;
  errorMessage: string;
  errorCode: string | number;
  errorStack: string;
  source: string;
  module: string;
  componentStack: string;
  context: unknown;
}

interface ReportOptions {
  source?: string;
  module?: string;
  severity?: DiagnosticLevel;
  componentStack?: string;
  [detail: string]: unknown;
}

declare global {
  interface Window {
    __QUORVI_OBSERVABILITY_INSTALLED__?: boolean;
  }
}

const REPEAT_MS = 10_000;
const FORGET_MS = 30_000;

/** When each report was last accepted. */
const accepted = new Map<string, number>();

/** Null when the same failure was reported a moment ago. */
export function reportClientError(error: unknown, options: ReportOptions = {}): DiagnosticEvent | null {
  const report = describeClientError(error, options);
  const key = [report.source, report.module, report.errorName, report.errorMessage, report.errorCode].join("|");
  const now = Date.now();
  if (now - (accepted.get(key) ?? Number.NEGATIVE_INFINITY) < REPEAT_MS) return null;
  accepted.set(key, now);
  for (const [earlierKey, at] of accepted) if (now - at > FORGET_MS) accepted.delete(earlierKey);
  return recordDiagnosticEvent(options.severity ?? "error", report.errorMessage, report);
}

/** Catches console errors, uncaught errors and unhandled rejections, until the returned function is called. */
export function installClientErrorCapture(): () => void {
  if (typeof window === "undefined" || window.__QUORVI_OBSERVABILITY_INSTALLED__) return () => {};
  window.__QUORVI_OBSERVABILITY_INSTALLED__ = true;
  const releaseConsole = installConsoleErrorCapture();

  const reportError = ({ error, message, filename, lineno, colno }: ErrorEvent) => {
    const place = { filename, line: lineno, column: colno };
    reportClientError(error ?? message, { source: "window.error", module: "runtime", ...place });
  };
  const reportRejection = ({ reason }: PromiseRejectionEvent) => {
    const failure = reason ?? "Unhandled promise rejection";
    reportClientError(failure, { source: "window.unhandledrejection", module: "promise" });
  };
  window.addEventListener("error", reportError);
  window.addEventListener("unhandledrejection", reportRejection);
  return () => {
    window.removeEventListener("error", reportError);
    window.removeEventListener("unhandledrejection", reportRejection);
    releaseConsole();
    window.__QUORVI_OBSERVABILITY_INSTALLED__ = false;
  };
}

let isConsoleCaptured = false;

/** Records what is written to the console, and shows it there without what it says about people. */
function installConsoleErrorCapture(): () => void {
  if (isConsoleCaptured) return () => {};
  isConsoleCaptured = true;
  const { error, warn } = console;
  let isCapturing = false;
  const capture = (show: typeof console.error, source: string, severity: DiagnosticLevel) => {
    return (...values: unknown[]) => {
      // Only a value that logs while it is being read comes back here, and it would do so for ever.
      if (isCapturing) return;
      isCapturing = true;
      const consoleArgs = values.slice(0, 4);
      try {
        if (!toText(values[0]).startsWith("[Quorvi]")) {
          reportClientError(pickFailure(values), { source, module: "console", severity, consoleArgs });
        }
        show(...consoleArgs.map((value) => sanitizeDiagnosticContext(value)));
      } catch {
        // Logging never fails, whatever is logged.
      } finally {
        isCapturing = false;
      }
    };
  };
  console.error = capture(error, "console.error", "error");
  console.warn = capture(warn, "console.warn", "warn");
  return () => {
    Object.assign(console, { error, warn });
    isConsoleCaptured = false;
  };
}

/** The value given to the console that tells most about the failure. */
function pickFailure(values: unknown[]): unknown {
  const hasDetails = (value: unknown) => Boolean(readField(value, "message") || readField(value, "code"));
  return values.find((value) => value instanceof Error) ?? values.find(hasDetails) ?? values[0] ?? "Console failure";
}

function describeClientError(error: unknown, options: ReportOptions): ClientErrorReport {
  const text = error === undefined || error === null ? "Unknown error" : toText(error);
  const code = readField(error, "code") ?? readField(error, "status") ?? readField(error, "statusCode") ?? "";
  return {
    errorName: toText(readField(error, "name") || readField(readField(error, "constructor"), "name") || "Error"),
    errorMessage: toText(readField(error, "message") || text).slice(0, 500),
    errorCode: typeof code === "number" ? code : toText(code),
    errorStack: hideLocalPaths(toText(readField(error, "stack") ?? "")),
    source: options.source ?? "client",
    module: options.module ?? "",
    componentStack: (options.componentStack ?? "").slice(0, 1_200),
    context: sanitizeDiagnosticContext(options),
  };
}

/** Paths on a developer's disk carry names. */
function hideLocalPaths(stack: string): string {
  return stack
    .replace(/(?:[a-z]:\\|file:\/\/\/)[^\n)]*/gi, "[local-path]")
    .split("\n")
    .slice(0, 12)
    .join("\n")
    .slice(0, 2_000);
}

/** Anything can be thrown, also what fails when it is read. */
function readField(value: unknown, field: string): unknown {
  try {
    return (value as Partial<Record<string, unknown>> | null | undefined)?.[field];
  } catch {
    return undefined;
  }
}
