/*
 * Lets the owner choose the shape of the catalog's photos. The choice passes through
 * `normalizePhotoAspectRatio` before it enters the form, so a ratio added to the list must also be
 * one that this function keeps.
 */
import { SettingsBlock } from "../../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../../store-settings/settingsSection";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { normalizePhotoAspectRatio } from "../../displayStyle";
import type { CatalogPhotoValues } from "./catalogPhotoSettings";

const SHAPES = ["1:1", "3:4"].map((ratio) => ({ value: ratio, label: ratio }));

export function PhotoShapeBlock({ values, change, restaurantMode }: SettingsSectionProps<CatalogPhotoValues>) {
  // The title is also the select's accessible name, as the field has no label of its own.
  const title = "Relación de aspecto para fotos";
  // Each text completes the sentence that begins with "Se aplica a", so a new one has to fit after
  // those words.
  const places = restaurantMode
    ? "las fotos del menú digital y a la toma interna de pedidos"
    : "las fotos del catálogo público y futuras vistas de inventario";
  return (
    <SettingsBlock title={title} text={`Se aplica a ${places}. Si no eliges una opción, Quorvi usa 1:1.`}>
      <QuorviSelect
        ariaLabel={title}
        modalTitle="Relacion de aspecto"
        value={values.catalogPhotoAspectRatio}
        options={SHAPES}
        onChange={(ratio) => change({ catalogPhotoAspectRatio: normalizePhotoAspectRatio(ratio) })}
        className="max-w-[12rem]"
      />
    </SettingsBlock>
  );
}
