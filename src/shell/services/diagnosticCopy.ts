import { useEffect } from "react";
import { copyDiagnosticReport } from "../../core/diagnostics/diagnosticReport";
import { DIAGNOSTIC_ERROR_EVENT } from "../../core/diagnostics/quorviLogger";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { useNavigation } from "../state/navigation";
import { showNotification } from "./notices";

let handledId = "";

/** Copies the report for support after an error, so that nobody has to look for it. */
export function useDiagnosticCopy(): void {
  useEffect(() => {
    const copy = async ({ detail }: CustomEvent<{ diagnosticId?: string } | null>) => {
      const diagnosticId = detail?.diagnosticId ?? "";
      if (!diagnosticId || diagnosticId === handledId) return;
      handledId = diagnosticId;
      const { activeTab } = useNavigation.getState();
      const runtime = isQuorviNativeAndroid() ? "android_apk" : "web";
      const report = copyDiagnosticReport({ source: "auto-error-banner", activeTab, runtime, diagnosticId });
      const text = await report.then(
        () => "Diagnostico copiado correctamente contacta a soporte",
        () => "Diagnostico guardado contacta a soporte",
      );
      showNotification(text, "error");
    };
    window.addEventListener(DIAGNOSTIC_ERROR_EVENT, copy as unknown as EventListener);
    return () => window.removeEventListener(DIAGNOSTIC_ERROR_EVENT, copy as unknown as EventListener);
  }, []);
}
