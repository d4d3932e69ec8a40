/*
 * Wraps whatever screen is shown in the application's colours and safe area, and adds the things
 * that may appear over it: the storage notice, confirmations, installation, updates and the busy
 * overlay. The hooks called first serve the whole window and return nothing that is used here.
 * Confirmations and busy work come from shared stores, so any screen can ask for them without
 * passing props through the frame.
 */
import { lazy, type ReactNode, Suspense } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { BlockingOverlay } from "../../ui/feedback/BlockingOverlay";
import { GlobalConfirmDialog } from "../../ui/feedback/GlobalConfirmDialog";
import { useUnclaimedCodes } from "../../ui/scanner/useKeyboardWedgeScanner";
import { InstallDialog } from "../install/InstallDialog";
import { useInstallationMark } from "../install/installation";
import { useAppearance } from "../services/appearance";
import { useBusyEvents, useBusyOverlay } from "../services/busyOverlay";
import { setConfirmDialog, setNotification, showNotification, useNotices } from "../services/notices";
import { useViewportVariables } from "../services/viewportVariables";
import { useEscapeKey, useWindowTitle } from "../services/windowChrome";
import { StorageNotice } from "./StorageNotice";

/**
 * Loaded only when it is first drawn, which happens on Android alone; other devices never fetch
 * it. Its `Suspense` has no fallback, so nothing is shown meanwhile.
 */
const NativeUpdates = lazy(() => import("../updates/NativeUpdates"));

/** Around every screen of the application: its colours, and what can appear above any of them. */
export function ShellFrame({ children }: { children: ReactNode }) {
  useInstallationMark();
  useBusyEvents();
  useViewportVariables();
  useWindowTitle();
  useEscapeKey();
  const { translate } = useQuorviLanguage();
  // The answer to a scanned code that no part of the current screen has taken: an error banner
  // instead of silence.
  useUnclaimedCodes(() =>
    showNotification(translate("Este código no sirve aquí.", "This code has no use here."), "error"),
  );
  // Taken without a selector, so each change of the notices draws the frame again. The screen
  // inside isn't drawn with it, because `children` is still the same element from the parent.
  const notices = useNotices();
  const { className, style } = useAppearance();
  const isAndroid = isQuorviNativeAndroid();
  return (
    <div
      className={`quorvi-app-shell ${isAndroid ? "quorvi-native-android" : ""} flex min-h-dvh flex-col bg-app pt-(--quorvi-safe-top) text-ink ${className}`}
      style={style}
    >
      <StorageNotice />
      {children}
      <GlobalConfirmDialog {...notices} setConfirmDialog={setConfirmDialog} setNotification={setNotification} />
      <InstallDialog />
      {isAndroid && (
        <Suspense>
          <NativeUpdates />
        </Suspense>
      )}
      <BusyOverlay />
    </div>
  );
}

/**
 * A component of its own, so that starting and ending work redraws only the overlay and not the
 * frame.
 */
function BusyOverlay() {
  const { runningCount, label } = useBusyOverlay();
  // A count and not a flag: with two tasks running, the end of the first leaves 1 and the overlay
  // stays until the second is over too.
  if (!runningCount) return null;
  return (
    <BlockingOverlay label={label}>
      <div className="flex flex-col items-center gap-3 rounded-card border border-line bg-surface px-8 py-6 text-ink">
        <QuorviLoadingSpinner size={48} />
        <span className="font-bold text-small uppercase">{label}</span>
      </div>
    </BlockingOverlay>
  );
}
