import { useEffect, useLayoutEffect, useMemo } from "react";
import { useBackLayerContext } from "./BackLayerProvider";
import { type BackNavigationShell, createBackNavigationController } from "./backNavigationController";
import { takeHistoryStep } from "./historySteps";

interface BackNavigationUse {
  activeTab: string;
  enabled?: boolean;
}

/**
 * For the signed-in shell, used once. `shell` has to stay the same object: a new one would start the history afresh.
 */
export function useBackNavigation(shell: BackNavigationShell, { activeTab, enabled = true }: BackNavigationUse): void {
  const layers = useBackLayerContext();
  const controller = useMemo(() => createBackNavigationController(shell, layers), [shell, layers]);
  useEffect(() => (enabled ? controller.start() : undefined), [controller, enabled]);
  // The history is written before the browser draws the tab: whoever sees it may press "back" at once.
  useLayoutEffect(() => takeHistoryStep(() => controller.syncActiveTab(activeTab)), [controller, activeTab]);
}
