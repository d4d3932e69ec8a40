/*
 * Draws its children until one of them throws while rendering, then puts a recovery screen in
 * their place. The failure is first turned into state, so that the screen can be drawn, and then
 * reported. After that the boundary tries to recover unasked: it gives way to the last build or,
 * if a module failed to load, tries to recover from that. Its own attempt and the person's click
 * share the state that locks the reload button and shows progress. Nothing sets the error state
 * back, so the children return only with a new page.
 */
import { Component, type ErrorInfo, type ReactNode } from "react";
import { BUILD_ID } from "../settings/buildInfo";
import { giveWayToLastBuild } from "./buildStart";
import { CopyDiagnosticReportButton } from "./CopyDiagnosticReportButton";
import { reportClientError } from "./clientErrors";
import { isDynamicModuleLoadError, recoverFromDynamicModuleError } from "./moduleLoadRecovery";
import { reloadQuorvi } from "./recoveryActions";
import { RECOVERY_STYLE } from "./recoveryStyle";
import {
  HOME_LABEL,
  RECOVERY_EXPLANATION,
  RECOVERY_TITLE,
  REFRESH_LABEL,
  RELOAD_LABEL,
  RELOADING_LABEL,
} from "./recoveryTexts";
import { getHomeAddress } from "./waysBack";

interface AppErrorBoundaryProps {
  /**
   * Handed on to the reload that the person asks for.
   */
  recoveryPath: string;
  /**
   * Counts as true when left out.
   */
  showHomeAction?: boolean;
  /** Empties the caches and keeps the shop's data. */
  onClearLocalData?: () => unknown;
  children: ReactNode;
}

interface AppErrorBoundaryState {
  hasError: boolean;
  /**
   * Goes into the diagnostic report only; the screen itself shows fixed texts.
   */
  message: string;
  recovering: boolean;
  recoveryMessage: string;
}

/** What a person sees when a screen fails to draw. It stays until the page is loaded again. */
export class AppErrorBoundary extends Component<AppErrorBoundaryProps, AppErrorBoundaryState> {
  override state: AppErrorBoundaryState = { hasError: false, message: "", recovering: false, recoveryMessage: "" };

  /**
   * React calls this while rendering, so it only computes state; reporting waits for
   * `componentDidCatch`. A thrown value that is no Error leaves the message empty.
   */
  static getDerivedStateFromError(error: unknown): Partial<AppErrorBoundaryState> {
    return { hasError: true, message: error instanceof Error ? error.message : "" };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    reportClientError(error, {
      source: "app-error-boundary",
      module: "render",
      componentStack: componentStack ?? "",
      severity: "critical",
    });
    // React doesn't wait for this; the recovery screen is usable meanwhile.
    void this.recover(error);
  }

  async recover(error: unknown): Promise<void> {
    // If this succeeds, the second way must not start as well.
    if (await giveWayToLastBuild()) return;
    if (isDynamicModuleLoadError(error)) await this.reloadMissingModule(error);
  }

  async reloadMissingModule(error: unknown): Promise<void> {
    this.setState({ recovering: true, recoveryMessage: "Actualizando el modulo solicitado..." });
    const isReloading = await recoverFromDynamicModuleError(error, { buildId: BUILD_ID });
    // The button is released only if no reload is coming. Otherwise it stays locked until the page
    // goes.
    if (!isReloading) this.setState({ recovering: false, recoveryMessage: "" });
  }

  /**
   * An arrow property, so that `this` holds when the button calls it. The bare name inside is the
   * imported function, not this one.
   */
  reloadQuorvi = (): void => {
    this.setState({ recovering: true });
    void reloadQuorvi(this.props.recoveryPath, (recoveryMessage) => this.setState({ recoveryMessage }));
  };

  override render(): ReactNode {
    const { hasError, message, recovering, recoveryMessage } = this.state;
    const { children, onClearLocalData, showHomeAction = true } = this.props;
    if (!hasError) return children;
    return (
      <main className="quorvi-recovery">
        <style>{RECOVERY_STYLE}</style>
        <section className="quorvi-recovery__card">
          <h1>{RECOVERY_TITLE}</h1>
          <p>{RECOVERY_EXPLANATION}</p>
          <div className="quorvi-recovery__actions">
            <button
              type="button"
              className="quorvi-recovery__primary"
              onClick={this.reloadQuorvi}
              disabled={recovering}
            >
              {recovering ? RELOADING_LABEL : RELOAD_LABEL}
            </button>
            {recoveryMessage && <p role="status">{recoveryMessage}</p>}
            {showHomeAction && (
              <button type="button" onClick={() => window.location.assign(getHomeAddress())}>
                {HOME_LABEL}
              </button>
            )}
            <CopyDiagnosticReportButton
              className="quorvi-recovery__warn"
              context={{ source: "error-boundary", message }}
            />
            {onClearLocalData && (
              <button type="button" className="quorvi-recovery__bad" onClick={() => onClearLocalData()}>
                {REFRESH_LABEL}
              </button>
            )}
          </div>
        </section>
      </main>
    );
  }
}
