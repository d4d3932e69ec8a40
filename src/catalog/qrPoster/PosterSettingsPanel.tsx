/*
 * Renders the controls for the poster's name, phone, logo and colours. It keeps no state of its
 * own: values come from `usePosterSettings` through the modal, and each edit returns through
 * `change` as an object with just the edited setting. Text inputs show `fields`, while switches,
 * the slider and colour pickers show `settings`, from which the poster is drawn.
 */
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { ColorCodeField } from "../../ui/images/ColorCodeField";
import { ColorPicker } from "../../ui/images/ColorPicker";
import { ImageSlider } from "../../ui/images/ImageSlider";
import { MAX_LOGO_SIZE, MAX_NAME_LENGTH, MAX_PHONE_LENGTH, MIN_LOGO_SIZE } from "./posterSettings";
import type { usePosterSettings } from "./usePosterSettings";

/**
 * Follows the hook's return type, because the modal spreads the whole result into this panel.
 * Renaming a member in the hook therefore shows up here as a type error.
 */
interface PosterSettingsPanelProps extends ReturnType<typeof usePosterSettings> {
  /**
   * Changes only the wording below the phone switch.
   */
  restaurantMode: boolean;
}

export function PosterSettingsPanel({ restaurantMode, ...poster }: PosterSettingsPanelProps) {
  // `fields` may differ from `settings` during typing: a space after the store's name stays
  // visible in the input without becoming a new name. Binding the inputs to `settings` could take
  // characters away while someone types. React's blur events bubble, so `endTyping` on the section
  // serves all inputs, and also runs when the focus moves between two of them.
  const { settings, fields, change, endTyping } = poster;
  // These flags disable the matching colour fields but don't hide them, so the chosen colour
  // remains visible while its switch is off.
  const { logoBackgroundEnabled, logoTintEnabled } = settings;
  return (
    <section aria-label="Ajustes del QR" onBlur={endTyping} className="flex min-w-0 flex-1 flex-col gap-4">
      <h3 className="font-semibold">Ajustes del QR</h3>
      <QuorviTextField
        id="catalog-qr-name"
        label="Nombre mostrado"
        maxLength={MAX_NAME_LENGTH}
        value={fields.displayName}
        onChange={({ target }) => change({ displayName: target.value })}
      />
      <QuorviSwitch
        label="Agregar teléfono"
        description={`Se muestra debajo del nombre ${restaurantMode ? "del restaurante" : "de la tienda"}.`}
        checked={settings.phoneEnabled}
        onChange={({ target }) => change({ phoneEnabled: target.checked })}
      />
      {settings.phoneEnabled && (
        <QuorviTextField
          id="catalog-qr-phone"
          label="Teléfono"
          type="tel"
          placeholder="300 123 4567"
          maxLength={MAX_PHONE_LENGTH}
          value={fields.phoneText}
          onChange={({ target }) => change({ phoneText: target.value })}
        />
      )}
      <div>
        <ImageSlider
          title="Tamaño del logo"
          sliderName="Tamaño del logo dentro del QR"
          label="tamaño del logo"
          value={settings.logoSize}
          min={MIN_LOGO_SIZE}
          max={MAX_LOGO_SIZE}
          step={2}
          formatValue={(size) => `${Math.round((100 * size) / MAX_LOGO_SIZE)}%`}
          onChange={(logoSize) => change({ logoSize })}
        />
        <Hint>El límite máximo coincide con el marco del fondo.</Hint>
      </div>
      <QuorviSwitch
        label="Fondo del logo"
        description="Agrega una base suave con esquinas redondeadas."
        checked={logoBackgroundEnabled}
        onChange={({ target }) => change({ logoBackgroundEnabled: target.checked })}
      />
      <ColorField
        {...poster}
        name="logoBackgroundColor"
        label="Color del fondo del logo"
        previewLabel="Fondo logo"
        disabled={!logoBackgroundEnabled}
      />
      <h4 className="font-semibold">Personalizacion de colores</h4>
      <ColorField {...poster} name="backgroundColor" title="Color de fondo" label="Color de fondo del QR" />
      <ColorField {...poster} name="qrColor" title="Color del codigo QR" label="Color del codigo QR" />
      <QuorviSwitch
        label="Aplicar color al logo"
        description="Colorea solo los pixeles visibles del logo y conserva su transparencia."
        checked={logoTintEnabled}
        onChange={({ target }) => change({ logoTintEnabled: target.checked })}
      />
      <ColorField {...poster} name="logoColor" label="Color aplicado al logo" disabled={!logoTintEnabled} />
      <Hint>Si el logo no puede cargarse, este color tambien se usa en la inicial de respaldo.</Hint>
    </section>
  );
}

const Hint = ({ children }: { children: string }) => <p className="text-muted text-small">{children}</p>;

interface ColorFieldProps extends Pick<PosterSettingsPanelProps, "settings" | "fields" | "change"> {
  /**
   * Must be a key of both `settings` and `fields`, since it selects the values to show and the
   * setting to change. With "qrColor", an edit calls `change({ qrColor: color })`.
   */
  name: "backgroundColor" | "qrColor" | "logoColor" | "logoBackgroundColor";
  /**
   * The visible heading. The two logo colours have none, because each directly follows the switch
   * that enables it.
   */
  title?: string;
  /** The label for screen readers. */
  label: string;
  /**
   * Goes to the picker only, not to the code field.
   */
  previewLabel?: string;
  /**
   * Locks the picker and the code field together, so neither can change a colour that is switched
   * off.
   */
  disabled?: boolean;
}

/**
 * Offers two ways to edit one colour. Both send the same kind of change, but the picker reads the
 * colour in use and the code field reads the text being typed, so a half-written code needn't
 * disturb the picker.
 */
function ColorField({ settings, fields, change, name, title, label, previewLabel, disabled }: ColorFieldProps) {
  return (
    <div className="flex flex-col gap-1.5">
      {title && <span className="font-medium text-small">{title}</span>}
      <div className="flex gap-2">
        <ColorPicker
          label={label}
          previewLabel={previewLabel}
          value={settings[name]}
          onChange={(color) => change({ [name]: color })}
          disabled={disabled}
          className="shrink-0"
        />
        <ColorCodeField
          label={`Código: ${label}`}
          value={fields[name]}
          onChange={(color) => change({ [name]: color })}
          disabled={disabled}
        />
      </div>
    </div>
  );
}
