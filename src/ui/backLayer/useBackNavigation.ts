import { useEffect, useMemo } from "react";
import { useBackLayerContext } from "./BackLayerProvider";
import { type BackNavigationShell, createBackNavigationController } from "./backNavigationController";

interface BackNavigationUse {
  activeTab: string;
  enabled?: boolean;
}

/** For the signed-in shell, once. The first argument is made once too: a new one would start the history afresh. */
export function useBackNavigation(shell: BackNavigationShell, { activeTab, enabled = true }: BackNavigationUse): void {
  const layers = useBackLayerContext();
  const controller = useMemo(() => createBackNavigationController(shell, layers), [shell, layers]);
  useEffect(() => (enabled ? controller.start() : undefined), [controller, enabled]);
  // After the frame that shows the tab: writing the history takes a fifth of one on cheap phones.
  useEffect(() => {
    const timer = setTimeout(() => controller.syncActiveTab(activeTab));
    return () => clearTimeout(timer);
  }, [controller, activeTab]);
}
