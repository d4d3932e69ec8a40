import { installNativeBackButtonBridge, isNativeFilePickerBackBlocked } from "../../core/native/backButton";
import { waitTwoFrames } from "../../core/runtime/busyIndicator";
import type { ConfirmRequest } from "../feedback/GlobalConfirmDialog";
import type { BackLayerController } from "./backLayerController";
import { type BackNavigationTab, normalizeBackNavigationTab, ROOT_TAB } from "./backNavigationTabs";
import { createExitConfirmation, HISTORY_STEP_MS } from "./exitConfirmation";
import { emitGestureDebug } from "./gestureDebug";
import { readHistoryState } from "./historyState";
import { pushFirstTabEntry, pushGuardEntry, readEntryTab, writeBaseEntry, writeTabEntry } from "./tabEntries";

/**
 * What a press on "back" does in the signed-in application. The first that has something to do takes it:
 *
 *   open layer ─> screen ─> dialog, side menu ─> earlier tab ─> root tab ─> "close Quorvi?"
 *
 * The browser has already left the current entry when it tells of a press. Where the person stays, a guard entry gives
 * it back. Whatever closes needs a moment to leave the screen; presses that come meanwhile wait for it.
 */
export interface BackNavigationShell {
  getActiveTab: () => string;
  setActiveTab: (tab: BackNavigationTab) => void;
  /** Whether the person who works here now has the tab. Somebody else may have opened it before them. */
  mayOpenTab: (tab: BackNavigationTab) => boolean;
  getConfirmDialog: () => ConfirmRequest | null;
  setConfirmDialog: (request: ConfirmRequest | null) => void;
  isMobileMenuOpen: () => boolean;
  setIsMobileMenuOpen: (isOpen: boolean) => void;
  /** The chat as an application of its own has no other tab to go back to. */
  isChatIsolated: boolean;
}

/** Detail of the window's event `velmork:back`, which offers a press to screens that close parts of their own. */
export interface BackPressDetail {
  handled: boolean;
  handledBy?: string;
  layer?: string;
  decision?: string;
}

const MAX_WAITING_PRESSES = 20;

export function createBackNavigationController(shell: BackNavigationShell, layers: BackLayerController | undefined) {
  const exit = createExitConfirmation(shell.setConfirmDialog);
  let stop: (() => void) | undefined;
  /** Changes with each wait, so that an earlier one knows that it was replaced. */
  let settling: symbol | undefined;
  let waitingPresses = 0;
  let nativeFallback: ReturnType<typeof setTimeout> | undefined;

  const getTab = () => normalizeBackNavigationTab(shell.getActiveTab()) ?? ROOT_TAB;
  const isAtRoot = () => shell.isChatIsolated || shell.getActiveTab() === ROOT_TAB;

  function start(): () => void {
    if (stop) return stop;
    window.__quorviBackListenerCount = (window.__quorviBackListenerCount ?? 0) + 1;
    writeBaseEntry();
    pushFirstTabEntry(getTab());
    window.addEventListener("popstate", followHistory);
    const uninstallNativeButton = installNativeButton();
    stop = () => {
      if (!stop) return;
      stop = undefined;
      window.removeEventListener("popstate", followHistory);
      uninstallNativeButton();
      clearTimeout(nativeFallback);
      exit.dispose();
      settling = undefined;
      waitingPresses = 0;
      window.__quorviBackListenerCount = Math.max(0, (window.__quorviBackListenerCount ?? 0) - 1);
      trace("unmount");
    };
    trace("mount", { initialTab: getTab(), baseInitialTab: ROOT_TAB });
    return stop;
  }

  /** Call it for each tab that is shown. A tab that was left again meanwhile gets no entry. */
  function syncActiveTab(tab: string): void {
    if (stop && tab === shell.getActiveTab()) writeTabEntry(getTab());
  }

  function installNativeButton(): () => void {
    // Without it the browser's own way back still works.
    const bridge = installNativeBackButtonBridge(pressNativeButton).catch(() => undefined);
    return () => void bridge.then((uninstall) => uninstall?.());
  }

  function pressNativeButton(): void {
    clearTimeout(nativeFallback);
    nativeFallback = setTimeout(() => {
      traceDecision("nativeBackPopstateFallback", { source: "native-button" });
      pressBack("native-button-fallback");
    }, HISTORY_STEP_MS);
    history.back();
  }

  function followHistory({ state }: PopStateEvent): void {
    clearTimeout(nativeFallback);
    if (isNativeFilePickerBackBlocked()) {
      pushGuardEntry(getTab(), "native-file-picker");
      traceDecision("ignoreNativeFilePickerBack");
    } else if (exit.continueLeaving()) {
      traceDecision("allowExit");
    } else if (layers?.applyHistoryState(state, { source: "popstate" })) {
      const { quorviBackLayerId, quorviBackLayerPath } = readHistoryState(state);
      traceDecision("applyBackLayerHistoryState", { quorviBackLayerId, quorviBackLayerPath });
      void settle("applyBackLayerHistoryState");
    } else {
      const isBlocked = Boolean(layers?.getTopLayer() || shell.getConfirmDialog() || shell.isMobileMenuOpen());
      const reachedTab = isBlocked ? undefined : readEntryTab(state);
      if (reachedTab && shell.mayOpenTab(reachedTab)) arriveAt(reachedTab);
      else rebound(state, isBlocked);
    }
  }

  function arriveAt(reachedTab: BackNavigationTab): void {
    if (offerToScreens()) pushGuardEntry(getTab(), "layer-rebound");
    else if (!shell.isChatIsolated && reachedTab !== shell.getActiveTab()) {
      showTab(reachedTab, "applyInternalHistoryState");
    } else if (!isAtRoot()) {
      // The entry of a layer that was closed by its own button.
      traceDecision("goToRootTabFromRepeatedInternalState");
      returnToRootTab();
    } else {
      pushGuardEntry(getTab(), "exit-rebound");
      traceDecision("showExitModalFromRoot");
      askToLeave();
    }
  }

  function rebound(state: unknown, isBlocked: boolean): void {
    pushGuardEntry(getTab(), isBlocked ? "layer-rebound" : "exit-rebound");
    const { quorviExitGuard, quorviInternalView } = readHistoryState(state);
    const eventStateType = quorviExitGuard ? "exit-guard" : quorviInternalView ? "internal" : "external";
    trace("popstate-start", { eventStateType });
    if (settling) {
      waitingPresses = Math.min(waitingPresses + 1, MAX_WAITING_PRESSES);
      traceDecision("queueBackUntilSettle");
    } else {
      pressBack("popstate");
    }
  }

  function pressBack(source: string): void {
    if (closeTopLayer(source) || offerToScreens() || closeShellPart() || returnToRootTab()) return;
    // A layer may be opening in this very moment.
    void settle("exit-revalidate", () => {
      if (!closeTopLayer("popstate-revalidate") && !closeShellPart() && !returnToRootTab()) askToLeave();
    });
  }

  function closeTopLayer(source: string): boolean {
    const top = layers?.getTopLayer();
    if (!top || !layers?.closeTopLayer({ source })) return false;
    const revalidated = source === "popstate-revalidate";
    const details = { source, revalidated, layer: top.id, layerLabel: top.label, handledBy: "BackLayerProvider" };
    traceDecision("closeLayer", details);
    void settle(revalidated ? "closeRevalidatedLayer" : "closeTopLayer");
    return true;
  }

  function offerToScreens(): boolean {
    const detail: BackPressDetail = { handled: false };
    window.dispatchEvent(new CustomEvent("velmork:back", { detail }));
    if (!detail.handled) return false;
    const { decision = "closeLegacyLayer", handledBy = "legacy-child-listener", layer } = detail;
    traceDecision(decision, { handledBy, layer });
    void settle("closeLegacyLayer");
    return true;
  }

  function closeShellPart(): boolean {
    if (shell.getConfirmDialog()) {
      shell.setConfirmDialog(null);
      traceDecision("closeLayer", { layer: "confirmDialogFallback" });
      void settle("closeConfirmDialogFallback");
      return true;
    }
    if (shell.isMobileMenuOpen()) {
      shell.setIsMobileMenuOpen(false);
      traceDecision("closeLayer", { layer: "menuFallback" });
      void settle("closeMenuFallback");
      return true;
    }
    return false;
  }

  function returnToRootTab(): boolean {
    if (isAtRoot()) return false;
    // A new base: the next press asks, rather than lead through the entries that lie behind.
    writeBaseEntry();
    showTab(ROOT_TAB, "goToRootTab");
    return true;
  }

  function showTab(targetTab: BackNavigationTab, decision: string): void {
    shell.setIsMobileMenuOpen(false);
    traceDecision(decision, { targetTab });
    shell.setActiveTab(targetTab);
    void settle(decision);
  }

  function askToLeave(): void {
    traceDecision("showExitModal");
    exit.ask();
  }

  async function settle(reason: string, continueWith = handleWaitingPress): Promise<void> {
    const wait = Symbol(reason);
    settling = wait;
    trace("settle-start", { decision: "waitForLayerSettle", reason });
    await waitTwoFrames();
    if (settling !== wait) return;
    settling = undefined;
    trace("settle-end", { reason });
    // A layer that refused to close gets its entry back. Otherwise the next press would close the one beneath.
    layers?.syncHistory();
    continueWith();
  }

  function handleWaitingPress(): void {
    if (!waitingPresses) return;
    waitingPresses--;
    pressBack("queued-after-settle");
  }

  function traceDecision(decision: string, details: object = {}): void {
    trace("decision", { decision, ...details });
  }

  function trace(phase: string, details: object = {}): void {
    const openLayers = layers?.getStackSnapshot() ?? [];
    emitGestureDebug("backController", {
      phase,
      listenerCount: window.__quorviBackListenerCount,
      activeTab: shell.getActiveTab(),
      isMobileMenuOpen: shell.isMobileMenuOpen(),
      exitConfirmOpen: exit.isQuestion(shell.getConfirmDialog()),
      historyLength: history.length,
      stackDepth: openLayers.length,
      topLayer: openLayers[0]?.label ?? "",
      settling: settling !== undefined,
      ...details,
    });
  }

  return { start, syncActiveTab };
}
