import { useLayoutEffect } from "react";
import { setNativeScreenSystemBarSurface } from "../../../core/native/systemBars";
import { useShellTheme } from "../../../ui/modal/shellTheme";

/** What the settings beneath have given the phone's own bars. */
const readSettingsSurface = () => document.body.style.getPropertyValue("--quorvi-store-settings-system-surface").trim();

/** While the editor is open, the phone's own bars take the colour of what lies beside them. */
export function useEditorBars(): void {
  const { isDark } = useShellTheme();
  useLayoutEffect(() => {
    setBars(isDark ? "#1b1b1f" : "#f9fafb");
    return () => setBars(readSettingsSurface());
  }, [isDark]);
}

/** Without a colour they are as on any other page: the settings may have closed together with the editor. */
function setBars(color: string): void {
  void setNativeScreenSystemBarSurface(color !== "", { surfaceColor: color, navigationBarColor: color }).catch(
    () => {},
  );
}
