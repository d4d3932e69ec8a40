/*
 * Builds the form for one layer: first the fields of its kind, text or picture, then the place,
 * rotation, opacity and shadow that both kinds have. Each control shows a value straight from the
 * layer and reports a patch with a single field, so nothing is held here and the parent decides
 * how the patch is merged. Fields that depend on a switch, such as those of the outline and the
 * shadow, are shown only while it is on. Menus and colour pickers share one level, so that they
 * open above the editor.
 */
import { sanitizePlainText } from "../../../core/rules/text";
import {
  type CatalogWatermarkLayer,
  WATERMARK_FONT_WEIGHT_OPTIONS,
  WATERMARK_POSITION_OPTIONS,
} from "../../../inventory/media/watermark/watermarkSettings";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { TypedTextField } from "../../../ui/controls/TypedTextField";
import { ColorPicker } from "../../../ui/images/ColorPicker";
import { ImageSlider } from "../../../ui/images/ImageSlider";
import {
  MAX_IMAGE_PERCENT,
  MAX_TEXT_SIZE,
  MIN_IMAGE_PERCENT,
  MIN_TEXT_SIZE,
} from "../../../ui/images/photoText/layerPlacement";
import { MAX_PHOTO_TEXT_LENGTH } from "../../../ui/images/photoText/productPhotoText";
import { FontChoice } from "./FontChoice";
import { nameStore } from "./layerEdits";

interface LayerControlsProps {
  layer: CatalogWatermarkLayer;
  /**
   * Takes only the fields that change. The layer to which they belong is settled by the parent.
   */
  change: (change: Partial<CatalogWatermarkLayer>) => void;
  storeName: string;
}

/** The level of the menus, which lie above the editor. */
const SHEET_LEVEL = "z-1005";

/**
 * For shares from 0 to 1. Rounding also hides floating-point remains: 0.55 * 100 is
 * 55.00000000000001, and is shown as 55%.
 */
const toPercent = (share: number) => `${Math.round(share * 100)}%`;

/**
 * A layer that isn't a picture gets the text controls. Opacity goes from 5% to 90% in steps of 5%,
 * so a mark can't be made invisible with the slider; switching it off is a separate setting.
 * Rotation has both 0° and 360°, which look the same, so either end of the slider means upright.
 */
export function LayerControls(props: LayerControlsProps) {
  const { layer, change } = props;
  return (
    <>
      {layer.type === "image" ? <ImageControls {...props} /> : <TextControls {...props} />}
      <LabelledField label="Ubicación rápida">
        <QuorviSelect
          ariaLabel="Ubicación rápida"
          modalTitle="Ubicación de marca"
          modalZIndex={SHEET_LEVEL}
          value={layer.position}
          options={WATERMARK_POSITION_OPTIONS}
          onChange={(position) => change({ position })}
        />
      </LabelledField>
      <ImageSlider
        title="Rotación"
        label="rotación"
        value={layer.rotation}
        min={0}
        max={360}
        formatValue={(degrees) => `${Math.round(degrees)}°`}
        onChange={(rotation) => change({ rotation })}
      />
      <ImageSlider
        title="Opacidad"
        label="opacidad"
        value={layer.opacity}
        min={0.05}
        max={0.9}
        step={0.05}
        formatValue={toPercent}
        onChange={(opacity) => change({ opacity })}
      />
      <ShadowControls {...props} />
    </>
  );
}

/**
 * Typed text is cleaned and cut by `read`, with the same limit that the field has. An empty text
 * stays empty in the layer, and the store's name is then only the field's placeholder. Switching
 * the outline off changes nothing but its flag, so the patch leaves its colour and width as they
 * are for the next time.
 */
function TextControls({ layer, change, storeName }: LayerControlsProps) {
  // The spacing moves in quarters and is written the Colombian way, so 0.25 appears as "0,25".
  // Text size is shown rounded, while the patch carries the slider's own number.
  return (
    <>
      <TypedTextField
        label="Texto"
        value={layer.text}
        read={(text) => sanitizePlainText(text, MAX_PHOTO_TEXT_LENGTH)}
        maxLength={MAX_PHOTO_TEXT_LENGTH}
        placeholder={nameStore(storeName)}
        onChange={(text) => change({ text })}
      />
      <FontChoice value={layer.fontFamily} onChange={(fontFamily) => change({ fontFamily })} />
      <div className="flex flex-wrap items-end gap-3">
        <LabelledField label="Grosor" className="flex-1">
          <QuorviSelect
            ariaLabel="Grosor"
            modalTitle="Grosor de marca"
            modalZIndex={SHEET_LEVEL}
            value={layer.fontWeight}
            options={WATERMARK_FONT_WEIGHT_OPTIONS}
            onChange={(fontWeight) => change({ fontWeight })}
          />
        </LabelledField>
        <LayerColor label="Color del texto" value={layer.color} onChange={(color) => change({ color })} />
      </div>
      <ImageSlider
        title="Tamaño"
        label="tamaño"
        value={layer.textSize}
        min={MIN_TEXT_SIZE}
        max={MAX_TEXT_SIZE}
        formatValue={(size) => `${Math.round(size)}px`}
        onChange={(textSize) => change({ textSize })}
      />
      <ImageSlider
        title="Espaciado"
        label="espaciado"
        value={layer.letterSpacing}
        min={0}
        max={8}
        step={0.25}
        formatValue={(spacing) => spacing.toLocaleString("es-CO")}
        onChange={(letterSpacing) => change({ letterSpacing })}
      />
      <QuorviSwitch
        label="Contorno"
        description="Mejora la lectura sobre fotos claras u oscuras."
        checked={layer.outlineEnabled}
        onChange={({ target }) => change({ outlineEnabled: target.checked })}
      />
      {layer.outlineEnabled && (
        <>
          <LayerColor
            label="Color de contorno"
            value={layer.outlineColor}
            onChange={(outlineColor) => change({ outlineColor })}
          />
          <ImageSlider
            title="Grosor del contorno"
            label="grosor del contorno"
            value={layer.outlineWidth}
            min={0}
            max={8}
            onChange={(outlineWidth) => change({ outlineWidth })}
          />
        </>
      )}
    </>
  );
}

/**
 * The size is a share of the photo's width and not a number of pixels, so it means the same on
 * photos of any resolution.
 */
function ImageControls({ layer, change }: LayerControlsProps) {
  // The title contains the current number and so changes while the slider moves; `sliderName`
  // gives a name that stays the same. Rounding is for display only: 33.4 is shown as 33%, and the
  // layer keeps 33.4.
  return (
    <>
      <ImageSlider
        title={`Tamaño de imagen · ${Math.round(layer.imageSizePercent)}% del ancho de la foto`}
        sliderName="Tamaño de imagen"
        label="tamaño de imagen"
        value={layer.imageSizePercent}
        min={MIN_IMAGE_PERCENT}
        max={MAX_IMAGE_PERCENT}
        formatValue={(percent) => `${Math.round(percent)}%`}
        onChange={(imageSizePercent) => change({ imageSizePercent })}
      />
      <ImageSlider
        title="Redondear esquinas"
        label="esquinas"
        value={layer.imageCornerRadiusPercent}
        min={0}
        max={50}
        formatValue={(percent) => `${percent}%`}
        onChange={(imageCornerRadiusPercent) => change({ imageCornerRadiusPercent })}
      />
    </>
  );
}

/**
 * Used by text and pictures alike. The switch sends only its flag, so colour, intensity and blur
 * aren't part of that patch. Intensity starts at 5%, because no shadow at all is what the switch
 * is for, while a blur of 0 is allowed and gives a hard edge.
 */
function ShadowControls({ layer, change }: LayerControlsProps) {
  return (
    <>
      <QuorviSwitch
        label="Sombra"
        description="Da contraste sin alterar la foto original."
        checked={layer.shadowEnabled}
        onChange={({ target }) => change({ shadowEnabled: target.checked })}
      />
      {layer.shadowEnabled && (
        <>
          <LayerColor
            label="Color de sombra"
            value={layer.shadowColor}
            onChange={(shadowColor) => change({ shadowColor })}
          />
          <ImageSlider
            title="Intensidad"
            label="intensidad"
            value={layer.shadowOpacity}
            min={0.05}
            max={1}
            step={0.05}
            formatValue={toPercent}
            onChange={(shadowOpacity) => change({ shadowOpacity })}
          />
          <ImageSlider
            title="Difuminado"
            label="difuminado"
            value={layer.shadowBlur}
            min={0}
            max={24}
            onChange={(shadowBlur) => change({ shadowBlur })}
          />
        </>
      )}
    </>
  );
}

/**
 * What differs between the colour fields of text, outline and shadow. Everything but the label
 * goes to the picker unchanged.
 */
interface LayerColorProps {
  label: string;
  value: string;
  onChange: (color: string) => void;
}

/**
 * Gives the picker one text for both its label and its preview, and the level of the other menus,
 * without which it could open behind the editor.
 */
function LayerColor({ label, ...picker }: LayerColorProps) {
  return <ColorPicker {...picker} label={label} previewLabel={label} modalZIndex={SHEET_LEVEL} />;
}
