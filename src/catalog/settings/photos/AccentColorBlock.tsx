/*
 * Lets the owner choose the catalog's accent colour, with one set of texts for shops and another
 * for restaurants. Both edit the same value, `catalogAccentColor`, and the shared colour block
 * does the rest.
 */
import { StoreColorBlock } from "../../../store-settings/StoreColorBlock";
import type { SettingsSectionProps } from "../../../store-settings/settingsSection";

/**
 * The keys are the names of the colour block's props, because the chosen set is spread into it.
 */
const shopTexts = {
  title: "Dale color a tu catalogo",
  text: "Este color se usa en botones, accesos y encabezado del catalogo publico basico.",
  pickerLabel: "Color de enfasis del catalogo",
  codeLabel: "Codigo de color del catalogo",
};

/**
 * The type makes the compiler report a text that exists for shops but is missing here.
 */
const restaurantTexts: typeof shopTexts = {
  title: "Color del menú digital",
  text: "Se usa en botones, categorías y encabezados del menú público.",
  pickerLabel: "Color de énfasis del menú",
  codeLabel: "Código de color del menú",
};

/** The colour of the store on its buyers' pages. */
export function AccentColorBlock(props: SettingsSectionProps<{ catalogAccentColor: string }>) {
  return (
    <StoreColorBlock
      {...(props.restaurantMode ? restaurantTexts : shopTexts)}
      value={props.values.catalogAccentColor}
      onChange={(catalogAccentColor) => props.change({ catalogAccentColor })}
    />
  );
}
