/*
 * Turns the watermark on or off, shows it on a sample photo and opens the editor in which it is
 * designed. The switch and the editor change the settings through the same `updateWatermark`, and
 * the preview here reads those settings from the form. Both also receive the same sample image, so
 * the owner sees the mark on one photo in both places. The editor is mounted only while
 * `isEditing` is true.
 */
import { Stamp } from "lucide-react";
import { Suspense, useMemo, useState } from "react";
import {
  type CatalogWatermarkSettings,
  WATERMARK_POSITION_OPTIONS,
} from "../../../inventory/media/watermark/watermarkSettings";
import { SettingsBlock } from "../../../store-settings/SettingsFields";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { lazyWindow } from "../../../ui/modal/lazyWindow";
import { switchWatermark } from "../../watermark/editor/layerEdits";
import { MarkedSample } from "../../watermark/editor/MarkedSample";
import type { CatalogBlockProps } from "../catalogBlock";
import { findMarkLogo, findProductPhoto, findStorePhoto } from "./samplePhoto";
import { useWatermarkForm } from "./useWatermarkForm";

/**
 * This is created once, outside the component. Inside it, each render would make a new component
 * type, and React would mount the editor again and lose its state.
 */
const CatalogWatermarkEditorModal = lazyWindow(() => import("../../watermark/editor/CatalogWatermarkEditorModal"));

/** The store's watermark on the photos that buyers see. It is turned on here, and designed in its own editor. */
export function WatermarkBlock({ values, change, store, goods }: CatalogBlockProps) {
  const [isEditing, setIsEditing] = useState(false);
  const updateWatermark = useWatermarkForm(values, change);
  // The products are searched again only when their list changes, not with each edit of the form.
  const productPhoto = useMemo(() => findProductPhoto(goods.products), [goods.products]);
  // A photo of a product comes first, and the store's own photo is used only when there is none.
  const sampleImage = productPhoto || findStorePhoto(values, store);
  const { catalogWatermark: settings, name } = values;
  // The preview's box is a size container, so the `cqw`, `cqh` and `cqmin` units given to the
  // sample are measured against it. Such a container ignores its content when it is sized, so it
  // needs the fixed height and would collapse without it. The empty fallback stands around the
  // editor alone, which keeps the rest of the block visible while the editor loads.
  return (
    <SettingsBlock
      title="Marca de agua en fotos"
      text="Se incrusta en las copias publicadas del catálogo. Los archivos originales se conservan para editar y volver a publicar."
    >
      <QuorviSwitch
        id="catalog-watermark-enabled"
        label="Activar marca de agua"
        description="Ayuda a proteger fotos del catálogo básico y de la tienda web premium."
        checked={settings.enabled}
        onChange={({ target }) => updateWatermark(switchWatermark(target.checked, name))}
      />
      <QuorviSecondaryButton icon={Stamp} onClick={() => setIsEditing(true)} className="self-start">
        Configurar y previsualizar
      </QuorviSecondaryButton>
      <div className="grid h-56 place-items-center overflow-hidden rounded-control border border-line bg-surface-2 [container-type:size]">
        <MarkedSample
          src={sampleImage}
          room={{ width: "100cqw", height: "100cqh" }}
          side="100cqmin"
          mark={{ settings }}
        />
      </div>
      <p className="text-muted text-small">{describeMark(settings)}</p>
      <Suspense fallback={null}>
        {isEditing && (
          <CatalogWatermarkEditorModal
            settings={settings}
            updateWatermark={updateWatermark}
            storeName={name}
            logoCandidate={findMarkLogo(values, store)}
            sampleImage={sampleImage}
            onClose={() => setIsEditing(false)}
          />
        )}
      </Suspense>
    </SettingsBlock>
  );
}

/**
 * Describes the mark in one line below the preview. While it is off, the text invites the owner to
 * the editor and leaves out the type and position, even if they are already chosen.
 */
function describeMark({ enabled, type, position }: CatalogWatermarkSettings): string {
  if (!enabled) {
    return "Desactivada. Abre el editor para probar fuentes, colores, logo, imagen subida y ubicación exacta.";
  }
  // A position that isn't among the options finds nothing here and counts as a custom one. An
  // image in such a place reads "Activa: imagen · Ubicación personalizada".
  const place = WATERMARK_POSITION_OPTIONS.find(({ value }) => value === position);
  return `Activa: ${type === "image" ? "imagen" : "texto"} · ${place?.label ?? "Ubicación personalizada"}`;
}
