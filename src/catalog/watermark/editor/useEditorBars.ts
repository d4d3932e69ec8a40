import { useLayoutEffect } from "react";
import { setNativeScreenSystemBarSurface } from "../../../core/native/systemBars";
import { useShellTheme } from "../../../ui/modal/shellTheme";

/** Returns the colour that the settings page has set for the phone's bars. */
const readSettingsSurface = () => document.body.style.getPropertyValue("--quorvi-store-settings-system-surface").trim();

/** Gives the phone's own bars the colour of the editor while it is open. */
export function useEditorBars(): void {
  const { isDark } = useShellTheme();
  useLayoutEffect(() => {
    setBars(isDark ? "#1b1b1f" : "#f9fafb");
    return () => setBars(readSettingsSurface());
  }, [isDark]);
}

/**
 * Sets the bars' colour. Without one, they get the default of other pages, because the settings may have been closed
 * together with the editor.
 */
function setBars(color: string): void {
  void setNativeScreenSystemBarSurface(color !== "", { surfaceColor: color, navigationBarColor: color }).catch(
    () => {},
  );
}
