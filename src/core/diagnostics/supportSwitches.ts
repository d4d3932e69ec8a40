import { readStored } from "../runtime/deviceStorage";
import { sanitizeDiagnosticContext } from "./redaction";

/** Set by support in the page's address: the shell then keeps an anonymous session. */
export function isAuditModeRequested(): boolean {
  return new URLSearchParams(globalThis.window?.location.search).get("quorvi_audit") === "1";
}

/** Traces the start on the console while the local key `quorviDebugBoot` is "1". */
export function logBootDebug(...values: unknown[]): void {
  if (typeof window === "undefined" || readStored("quorviDebugBoot") !== "1") return;
  console.info("[QUORVI_BOOT]", ...values.slice(0, 3).map((value) => sanitizeDiagnosticContext(value)));
}
