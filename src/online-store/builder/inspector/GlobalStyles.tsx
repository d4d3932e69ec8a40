/*
 * Lays out the controls for a store's theme: palette, design system, ready-made styles and single
 * choices. Nothing is stored here; values come from `theme`, and changes leave through two
 * callbacks. `onThemePatch` receives just the settings that changed, while `onStylePreset`
 * receives the id of a whole style and leaves applying it to the parent. The fields show a change
 * only after the parent renders again with the new theme.
 */
import type { PremiumBuilderTheme, PremiumPalette } from "../../../store-design/builderTheme";
import { PremiumColorField, PremiumField, PremiumTextInput } from "../controls/fields";
import { premiumTypographyOptions } from "../controls/lookOptions";
import { PanelCard, PanelHead } from "../controls/panelParts";
import { PaletteSwatches } from "../templates/PaletteSwatches";
import { listPremiumThemePresets } from "../templates/themePresets";
import { DesignSystemCard } from "./DesignSystemCard";
import { type Choice, ChoiceField, choicesOf, Note } from "./InspectorParts";
import type { InspectorActions } from "./inspectorProps";

interface GlobalStylesProps extends Pick<InspectorActions, "onThemePatch" | "onStylePreset"> {
  theme: PremiumBuilderTheme;
}

/**
 * `color` is used to read the palette and to write it. A change sends the whole palette with one
 * colour swapped, since a patch with a single colour would stand for the entire `palette`.
 */
const PALETTE: readonly { color: keyof PremiumPalette; label: string }[] = [
  { color: "primary", label: "Principal" },
  { color: "secondary", label: "Secundario" },
  { color: "accent", label: "Acento" },
  { color: "background", label: "Fondo" },
  { color: "text", label: "Texto" },
];

/** Edits the look of the whole store. */
export function GlobalStyles({ theme, onThemePatch, onStylePreset }: GlobalStylesProps) {
  return (
    <div data-premium-builder-inspector="theme" className="flex min-w-0 flex-col gap-4">
      <PanelHead eyebrow="Estilos globales" title="Sistema visual" />
      <div data-premium-builder-theme-colors="true" className="grid grid-cols-2 gap-x-4 gap-y-1.5">
        {PALETTE.map(({ color, label }) => (
          <PremiumColorField
            key={color}
            label={label}
            value={theme.palette[color]}
            onChange={({ target }) => onThemePatch({ palette: { ...theme.palette, [color]: target.value } })}
          />
        ))}
      </div>
      <DesignSystemCard designSystem={theme.designSystem} onThemePatch={onThemePatch} />
      <StylePresets onChoose={onStylePreset} />
      <ThemeChoices theme={theme} onThemePatch={onThemePatch} />
      <div>
        <p className="font-medium text-small">Responsive</p>
        <Note>Selecciona una seccion para ajustar visibilidad, espaciado y columnas por desktop, tablet o movil.</Note>
      </div>
    </div>
  );
}

/**
 * Listed once when the module is loaded, so all renders share the same array and it must not
 * depend on a store.
 */
const presets = listPremiumThemePresets();

/**
 * Offers each preset as a button with its name, tone, colours and description. A click passes on
 * the id alone. The callback may be absent, in which case a click does nothing.
 */
function StylePresets({ onChoose }: { onChoose: InspectorActions["onStylePreset"] }) {
  return (
    <PanelCard
      title="Estilos rapidos"
      text="Aplica un sistema visual sin cambiar secciones, productos ni navegacion."
      data-premium-builder-style-presets="true"
    >
      <div className="flex flex-col gap-1.5">
        {presets.map(({ id, name, tone, description, palette }) => (
          <button
            key={id}
            type="button"
            data-premium-builder-style-preset={id}
            onClick={() => onChoose?.(id)}
            className="rounded-control border border-line p-2.5 text-left hover:border-ink"
          >
            <span className="flex items-center justify-between gap-2">
              <span className="min-w-0">
                <span className="block font-medium text-small">{name}</span>
                <span className="block text-caption text-muted">{tone}</span>
              </span>
              <PaletteSwatches palette={palette} />
            </span>
            <span className="mt-1 block text-caption text-muted">{description}</span>
          </button>
        ))}
      </div>
    </PanelCard>
  );
}

/**
 * Describes one row of `THEME_CHOICES`, from which `ThemeChoices` builds a field without code of
 * its own for each setting.
 */
interface ThemeChoice {
  /**
   * Limited to theme settings that hold one of a few texts, because the same key reads
   * `theme[setting]` and names the value in the patch. Numbers such as `radius` need a field of
   * their own.
   */
  setting: "buttonStyle" | "cardStyle" | "productDetailMode" | "spacingScale" | "sectionWidth" | "shadowStyle";
  label: string;
  /**
   * Ends up in a data attribute of the control, by which tests find it, so it should differ from
   * the other names.
   */
  name: string;
  /**
   * Their number sets the layout: `ChoiceField` shows three options in three columns, but two or
   * four in two.
   */
  options: readonly Choice[];
}

/**
 * The fields appear in this order, and the options in the order of their keys. Those keys are the
 * values that are stored in the theme, so changing one affects saved stores, while a label can be
 * changed freely.
 */
const THEME_CHOICES: readonly ThemeChoice[] = [
  {
    setting: "buttonStyle",
    label: "Botones",
    name: "theme-button-style",
    options: choicesOf({ rounded: "Redondeado", solid: "Solido", outline: "Contorno", pill: "Muy redondeado" }),
  },
  {
    setting: "cardStyle",
    label: "Tarjetas",
    name: "theme-card-style",
    options: choicesOf({ soft: "Suave", elevated: "Elevada", minimal: "Simple", editorial: "Editorial" }),
  },
  {
    setting: "productDetailMode",
    label: "Apertura de productos",
    name: "theme-product-detail-mode",
    options: choicesOf({ modal: "En ventana", page: "Pagina completa" }),
  },
  {
    setting: "spacingScale",
    label: "Espaciado",
    name: "theme-spacing-scale",
    options: choicesOf({ compact: "Compacto", balanced: "Equilibrado", airy: "Amplio" }),
  },
  {
    setting: "sectionWidth",
    label: "Ancho",
    name: "theme-section-width",
    options: choicesOf({ contained: "Contenido", wide: "Amplio", full: "Pantalla completa" }),
  },
  {
    setting: "shadowStyle",
    label: "Sombra",
    name: "theme-shadow-style",
    options: choicesOf({ none: "Sin", soft: "Suave", deep: "Profunda" }),
  },
];

/**
 * Typography stands apart because its options come from a shared list, and the corners because
 * they are a number. The other settings are generated: choosing "Pagina completa" sends `{
 * productDetailMode: "page" }` and nothing else. The radius is sent as the text of its input, and
 * `max` isn't enforced here.
 */
function ThemeChoices({ theme, onThemePatch }: Pick<GlobalStylesProps, "theme" | "onThemePatch">) {
  return (
    <>
      <ChoiceField
        label="Tipografia"
        name="theme-typography"
        value={theme.typography}
        options={premiumTypographyOptions}
        onChange={(typography) => onThemePatch({ typography })}
      />
      <PremiumField label="Esquinas">
        <PremiumTextInput
          type="number"
          min={0}
          max={32}
          value={theme.radius}
          onChange={({ target }) => onThemePatch({ radius: target.value })}
        />
      </PremiumField>
      {THEME_CHOICES.map(({ setting, ...choice }) => (
        <ChoiceField
          key={setting}
          {...choice}
          value={theme[setting]}
          onChange={(value) => onThemePatch({ [setting]: value })}
        />
      ))}
    </>
  );
}
