import "./core/runtime/olderBrowsers";
import { copyDiagnosticReport, getDiagnosticReportText } from "./core/diagnostics/diagnosticReport";
import { getStartupDistributionPolicy } from "./core/native/distributionPolicy";
import { waitForIdlePage } from "./core/runtime/idlePage";
import { callOffWhenLeft } from "./core/runtime/leftPage";
import { BUILD_ID } from "./core/settings/buildInfo";
import { renderBootstrapFailure } from "./core/startup/bootstrapFailurePanel";
import { markBootPhase, markRenderDispatched } from "./core/startup/bootTiming";
import { giveWayToLastBuild } from "./core/startup/buildStart";
import { installClientErrorCapture, reportClientError } from "./core/startup/clientErrors";
import { getRecoveryPath, isStandalone, resolveEntryRoute } from "./core/startup/entryRoute";
import { keepInstallOffer } from "./core/startup/installOffer";
import { isDynamicModuleLoadError, recoverFromDynamicModuleError } from "./core/startup/moduleLoadRecovery";
import { subscribeNativeNotificationIntents } from "./core/startup/nativeNotificationTaps";
import { registerOfflineWorker } from "./core/startup/offlineWorkerRegistration";
import { resolvePublicRouteKind } from "./core/startup/publicRouteKind";
import { PUBLIC_STARTUP_MODULE_ERROR_EVENT } from "./core/startup/publicStartupTexts";
import { requestSoftAppRefresh } from "./core/startup/softAppRefresh";
import { clearStoredUpdateMark } from "./core/startup/updateMarks";
import { listenToOfflineWorker } from "./core/startup/workerListener";
import { loadApp, startPublicRoute } from "./publicRouteStartup";

declare global {
  interface Window {
    /** Copies a diagnostic report, for support in the browser's console. */
    __quorviCopyDiagnostic?: typeof copyDiagnosticReport;
    __quorviDiagnosticText?: typeof getDiagnosticReportText;
  }
}

const root = document.getElementById("root");
if (!root) throw new Error("root-element-missing");

startPublicRoute();
markBootPhase("main-start");
clearStoredUpdateMark();
installClientErrorCapture();
callOffWhenLeft();
void subscribeNativeNotificationIntents();
window.__quorviCopyDiagnostic = copyDiagnosticReport;
window.__quorviDiagnosticText = getDiagnosticReportText;
const start = bootstrapMain(root).catch((error: unknown) => handleBootFailure(root, error));
// Only a build has an offline worker. It is registered late, since it loads many files over the same connection as
// those that somebody is waiting for.
if (BUILD_ID && "serviceWorker" in navigator) {
  void start.then(() => waitForIdlePage({ limitMs: 5_000, fallbackMs: 1_000 })).then(registerOfflineWorker);
}

/** Loads only the code for the current address, and shows its page in the root element. */
async function bootstrapMain(root: HTMLElement): Promise<void> {
  const initialDistributionPolicy = getStartupDistributionPolicy();
  const { distribution } = initialDistributionPolicy;
  const { pathname, search, hostname } = window.location;
  const route = resolveEntryRoute({ pathname, search, hostname, distribution, standalone: isStandalone() });
  const runsShell = route === "app" && !resolvePublicRouteKind(window.location);
  listenToOfflineWorker({ runsShell });
  if (runsShell) keepInstallOffer();
  switch (route) {
    case "privacy": {
      const { mountQuorviPrivacyPage } = await import("./marketing/QuorviPrivacyPage");
      mountQuorviPrivacyPage(root);
      break;
    }
    case "landing": {
      const { mountQuorviLandingPage } = await import("./marketing/QuorviLandingPage");
      await mountQuorviLandingPage(root);
      break;
    }
    case "beta": {
      const { mountQuorviBetaPage } = await import("./marketing/QuorviBetaPage");
      mountQuorviBetaPage(root);
      break;
    }
    case "app": {
      const { default: Page, mountApplication } = await loadApp();
      const recoveryPath = getRecoveryPath();
      mountApplication({ Page, initialDistributionPolicy, recoveryPath, requestSoftAppRefresh });
    }
  }
  markRenderDispatched();
}

async function handleBootFailure(root: HTMLElement, error: unknown): Promise<void> {
  reportClientError(error, { source: "main-dynamic-module-load", module: "main", severity: "critical" });
  if (await giveWayToLastBuild()) return;
  if (isDynamicModuleLoadError(error)) {
    const event = new Event(PUBLIC_STARTUP_MODULE_ERROR_EVENT, { cancelable: true });
    // On a store's public page, the listener of this event handles the failure itself.
    if (!window.dispatchEvent(event)) return;
  }
  if (await recoverFromDynamicModuleError(error, { buildId: BUILD_ID })) return;
  const recoveryPath = getRecoveryPath();
  renderBootstrapFailure(root, { error, recoveryPath, onClearLocalData: () => requestSoftAppRefresh(recoveryPath) });
}
