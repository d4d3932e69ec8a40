/*
 * Shows the logo on its background and gives two ways into the same editor: pressing the present
 * logo, or choosing a picture file. The editing state and the handlers come from useLogoEditor,
 * which receives the whole props, while this component only connects them to the controls. The
 * modal stays in the tree throughout and is driven by the editor value.
 */
import { ImageUp, Trash2 } from "lucide-react";
import { normalizeHexColor } from "../../core/rules/colours";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { LogoEditorModal } from "../../ui/images/LogoEditorModal";
import { getLogoGroundColor } from "../../ui/images/logoFrame";
import { StoreLogoView } from "../../ui/images/StoreLogoView";
import type { DevicePreferences } from "../settings/storeSettingsForm";
import type { AppearanceValues } from "./appearanceSettings";
import { useLogoEditor } from "./useLogoEditor";

/**
 * Ten times 1024 bytes. The limit is handed to the editor, and this block doesn't measure the
 * picture itself.
 */
const MAX_LOGO_BYTES = 10_240;

/** Shows the store's logo. Pressing it adjusts the picture, and the button below replaces it. */
export function LogoBlock(props: SettingsSectionProps<AppearanceValues & DevicePreferences>) {
  const { values, restaurantMode } = props;
  // The file input calls adjustFile and the logo button calls adjustPresent. The modal then ends
  // in apply or close. Removing the logo skips the modal altogether.
  const { editor, isLoading, hasLogo, adjustFile, adjustPresent, apply, remove, close } = useLogoEditor(props);
  // With a logo, the background is the one stored for it. Without one, the store's main colour
  // fills the square behind the smaller placeholder, and black is used when normalizing that
  // colour yields nothing usable. For example, an empty result from normalizeHexColor gives
  // "#000000".
  const ground = hasLogo
    ? getLogoGroundColor(values.customLogoBg)
    : normalizeHexColor(values.primaryColor) || "#000000";
  const savedWith = restaurantMode
    ? "La configuración se guarda junto con los datos del restaurante."
    : "La configuración se guarda al guardar tienda.";
  // The logo button is disabled while there is no logo, so the first picture has to come through
  // the file input. That input is hidden visually but must stay focusable for the keyboard, and
  // the label around it draws the focus outline on its behalf. Replacing sr-only with a class that
  // removes the input from the page would break this.
  return (
    <SettingsBlock
      title={restaurantMode ? "Apariencia del restaurante" : "Personalizar"}
      text={
        restaurantMode
          ? "Logo, color y lectura para sala, cocina, caja y menú digital."
          : "Logo, color principal y vista previa de identidad visual."
      }
    >
      <div className="flex flex-wrap items-start gap-4">
        <button
          type="button"
          aria-label="Ajustar logo"
          disabled={!hasLogo || isLoading}
          onClick={adjustPresent}
          className="relative grid size-28 shrink-0 overflow-hidden rounded-card border border-line enabled:hover:border-ink"
          style={{ backgroundColor: ground }}
        >
          <StoreLogoView store={values} className={hasLogo ? "size-full" : "m-auto size-16"} />
          {isLoading && (
            <span
              role="status"
              className="absolute inset-0 grid place-content-center justify-items-center bg-surface/85"
            >
              <QuorviLoadingSpinner size={21} />
              <span className="text-small">Cargando logo</span>
            </span>
          )}
        </button>
        <div className="flex min-w-0 flex-1 basis-[9rem] flex-wrap items-center gap-2">
          <label className="inline-flex min-h-11 cursor-pointer items-center gap-2 rounded-control border border-line px-4 font-semibold focus-within:outline-2 focus-within:outline-ink focus-within:outline-offset-2 hover:border-ink">
            <ImageUp size={18} aria-hidden className="shrink-0" />
            {hasLogo ? "Cambiar logo" : "Subir logo"}
            <input type="file" accept="image/*" onChange={adjustFile} className="sr-only" />
          </label>
          {hasLogo && (
            <>
              <QuorviSecondaryButton icon={Trash2} onClick={remove}>
                Eliminar
              </QuorviSecondaryButton>
              <p className="basis-full text-muted text-small">Toca el logo para ubicarlo</p>
            </>
          )}
        </div>
      </div>
      <div className="text-small">
        <h4 className="font-medium">Ajustes del logo</h4>
        <p className="text-muted">
          Toca el logo para redimensionar, ubicar, elegir fondo PNG/color y aplicar color visual. {savedWith}
        </p>
      </div>
      <LogoEditorModal
        editor={editor}
        onCancel={close}
        onSave={apply}
        maxBytes={MAX_LOGO_BYTES}
        enableTintControls
        backLayerId="admin:logo-editor"
        backLayerPriority={940}
      />
    </SettingsBlock>
  );
}
