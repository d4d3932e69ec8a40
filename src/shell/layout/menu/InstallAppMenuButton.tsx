/*
 * Offers to install the application from the side menu, with wording that depends on the platform.
 * Pressing the button opens the install dialog and closes the mobile menu.
 */
import { Download } from "lucide-react";
import { useQuorviLanguage } from "../../../core/preferences/QuorviLanguageProvider";
import { openInstallDialog, useInstallPlatform } from "../../install/installation";
import { setIsMobileMenuOpen } from "../../state/navigation";

/** A button at the end of the side menu, until the application is installed. */
export function InstallAppMenuButton({ compact }: { compact: boolean }) {
  const { translate } = useQuorviLanguage();
  const platform = useInstallPlatform();
  // Comes after both hooks, because React needs them called in the same order on every render.
  if (platform === "installed") return null;
  const label =
    platform === "android-apk"
      ? translate("Descargar APK Android", "Download Android APK")
      : translate("Instalar aplicación", "Install app");
  const open = () => {
    openInstallDialog();
    setIsMobileMenuOpen(false);
  };
  return (
    <button
      type="button"
      onClick={open}
      title={compact ? label : undefined}
      className={`mt-3 flex min-h-11 w-full items-center gap-3 rounded-control bg-good-ground px-3 text-left font-bold text-good hover:bg-good/20 ${compact ? "justify-center" : ""}`}
    >
      <Download size={20} className="shrink-0 motion-safe:animate-bounce" aria-hidden />
      <span className={compact ? "sr-only" : "min-w-0"}>{label}</span>
    </button>
  );
}
