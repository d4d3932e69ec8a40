/*
 * Draws the installation dialog from the shared useInstallation state, which other code opens by
 * setting dialogPlatform. The platform picks the explanation and the label of the main button. The
 * checkbox writes neverShowAgain straight into that state, and closing reads it from there.
 * Install closes the dialog too before it acts, so a tick counts whichever button is pressed.
 */
import { Download } from "lucide-react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { closeInstallDialog, install, useInstallation } from "./installation";
import { getInstallActionLabel, type InstallPlatform } from "./installPlatform";

/**
 * The order matters: these pairs are spread into translate, which takes Spanish first and English
 * second.
 */
type Text = [spanish: string, english: string];

/**
 * "installed" is left out because there is nothing to explain then. A platform added to
 * InstallPlatform fails to compile until it has its texts here.
 */
const EXPLANATIONS: Record<Exclude<InstallPlatform, "installed">, { what: Text; how: Text }> = {
  "android-apk": {
    what: ["Quorvi descargará la APK oficial para Android.", "Quorvi will download the official Android APK."],
    how: [
      "Antes de instalar, Android puede pedirte autorizar instalaciones externas desde este navegador. Toca Descargar APK, abre el archivo descargado y, si Android lo solicita, entra a Ajustes y permite instalar desde esta fuente.",
      "Before installation, Android may ask you to allow apps from this browser. Tap Download APK, open the downloaded file, and allow installation from this source in Settings if Android asks.",
    ],
  },
  "android-pwa": {
    what: ["En Android, Quorvi se instala desde el navegador.", "On Android, Quorvi is installed from the browser."],
    how: [
      "Si tu navegador lo permite, Quorvi abrirá el instalador. Si no aparece, usa el menú del navegador y elige Instalar app o Agregar a pantalla de inicio.",
      "If your browser supports it, Quorvi will open the installer. Otherwise, open the browser menu and choose Install app or Add to Home screen.",
    ],
  },
  "ios-pwa": {
    what: [
      "En iPhone o iPad, Quorvi se instala como PWA desde Safari.",
      "On iPhone or iPad, Quorvi is installed as a PWA from Safari.",
    ],
    how: [
      "Toca Compartir, elige Agregar a pantalla de inicio y confirma. iOS no permite iniciar esa instalación automáticamente desde un botón web.",
      "Tap Share, choose Add to Home Screen, and confirm. iOS does not allow a website button to start this installation automatically.",
    ],
  },
  "desktop-pwa": {
    what: ["En computador, Quorvi se instala como PWA.", "On a computer, Quorvi is installed as a PWA."],
    how: [
      "Si tu navegador lo permite, Quorvi abrirá el instalador. Si no aparece, usa el menú del navegador y elige Instalar app.",
      "If your browser supports it, Quorvi will open the installer. Otherwise, open the browser menu and choose Install app.",
    ],
  },
};

export function InstallDialog() {
  const { language, translate } = useQuorviLanguage();
  // The platform was fixed when the dialog opened. If the APK is found while "android-pwa" is
  // being explained, the text and the button stay as they are, and install follows the same stored
  // value.
  const { dialogPlatform: platform, neverShowAgain } = useInstallation();
  // Null means closed. The test for "installed" also narrows the type, without which the lookup
  // below wouldn't compile.
  if (!platform || platform === "installed") return null;
  const { what, how } = EXPLANATIONS[platform];
  // The hint is translated here because install runs outside React and can't use the language
  // hook. It is shown as a notice for "ios-pwa" alone, where a page can't start the installation
  // itself; the other platforms ignore it.
  const iosHint = translate(
    "En iPhone o iPad instala desde Safari: Compartir > Agregar a pantalla de inicio.",
    "On iPhone or iPad, install from Safari: Share > Add to Home Screen.",
  );
  // The modal is open whenever it is rendered, since closing sets dialogPlatform to null and the
  // component then returns null above.
  return (
    <QuorviModal
      isOpen
      onClose={closeInstallDialog}
      title={translate("Instalar Quorvi", "Install Quorvi")}
      maxWidth="sm:max-w-md"
    >
      <div className="flex flex-col gap-4">
        <div className="flex gap-3">
          <span className="grid size-11 shrink-0 place-items-center rounded-control bg-surface-2 text-muted">
            <Download size={21} aria-hidden />
          </span>
          <div className="flex flex-col gap-1">
            <p className="font-medium">{translate(...what)}</p>
            <p className="text-muted">{translate(...how)}</p>
          </div>
        </div>
        <QuorviCheckbox
          checked={neverShowAgain}
          onChange={({ target }) => useInstallation.setState({ neverShowAgain: target.checked })}
          label={translate("No volver a mostrar", "Do not show again")}
        />
        <div className="grid grid-cols-2 gap-2">
          <QuorviSecondaryButton onClick={closeInstallDialog}>{translate("Cancelar", "Cancel")}</QuorviSecondaryButton>
          <QuorviPrimaryButton onClick={() => install(iosHint)}>
            {getInstallActionLabel(platform, language)}
          </QuorviPrimaryButton>
        </div>
      </div>
    </QuorviModal>
  );
}
