import { useEffect, useMemo } from "react";
import { useBackLayerContext } from "./BackLayerProvider";
import { type BackNavigationShell, createBackNavigationController } from "./backNavigationController";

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
  // This waits for the frame that shows the tab, since writing the history takes a fifth of a frame on cheap phones.
  useEffect(() => {
    const timer = setTimeout(() => controller.syncActiveTab(activeTab));
    return () => clearTimeout(timer);
  }, [controller, activeTab]);
}
