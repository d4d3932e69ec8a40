/*
 * Shows a button that adds a text while the photo has none, and otherwise the fields for its
 * words, font, colour, size and rotation. It keeps no state: a control's change is merged into the
 * current value, normalized and passed to onChange. The caller has to hand the result back as
 * value before it appears here. Undefined stands for no text in both directions.
 */
import { Type } from "lucide-react";
import { QuorviSecondaryButton } from "../../controls/QuorviButtons";
import { QuorviTextField } from "../../controls/QuorviFields";
import { QuorviSelect } from "../../controls/QuorviSelect";
import { ColorPicker } from "../ColorPicker";
import { ImageSlider } from "../ImageSlider";
import { MAX_TEXT_SIZE, MIN_TEXT_SIZE } from "./layerPlacement";
import { MAX_PHOTO_TEXT_LENGTH, normalizeProductPhotoText, type ProductPhotoText } from "./productPhotoText";
import { getWatermarkFontFamily, watermarkFontPresets } from "./watermarkFonts";

interface ProductPhotoTextControlsProps {
  value: ProductPhotoText | undefined;
  /** Called with undefined to remove the text from the photo. */
  onChange: (layer: ProductPhotoText | undefined) => void;
}

/**
 * Built once when the module loads. The stored name is what a choice hands to change, and the
 * family goes along as a style.
 */
const FONTS = watermarkFontPresets.map(({ value, label, family }) => ({ value, label, style: { fontFamily: family } }));

export function ProductPhotoTextControls({ value, onChange }: ProductPhotoTextControlsProps) {
  // Only a missing layer leads to the button. A layer whose text was cleared is still an object,
  // so the controls stay open while a person empties the field and types anew.
  if (!value) {
    return (
      <QuorviSecondaryButton onClick={() => onChange(normalizeProductPhotoText())}>
        <Type size={18} aria-hidden />
        Añadir texto a la foto
      </QuorviSecondaryButton>
    );
  }
  // The patch has to lie over the whole value, since the normalizer fills absent fields with
  // defaults: a colour passed alone would turn the words back into "Texto" and move them to the
  // middle.
  const change = (patch: Partial<ProductPhotoText>) => onChange(normalizeProductPhotoText({ ...value, ...patch }));
  // The two offsets have no control here, as fingers set them on the photo, but change carries
  // them along in value.
  const { text, fontFamily, color, textSize, rotation } = value;
  // Fingers leave tenths of a degree, so a rotation of 1.1 appears as 1 in the title and on the
  // slider, while the layer keeps 1.1 until the slider reports a new value.
  return (
    <section aria-label="Texto de la foto" className="flex flex-col gap-3 rounded-card border border-line p-3">
      <div className="flex items-center justify-between gap-2">
        <h3 className="font-semibold">Texto de la foto</h3>
        <QuorviSecondaryButton onClick={() => onChange(undefined)}>Eliminar texto</QuorviSecondaryButton>
      </div>
      <QuorviTextField
        aria-label="Texto de la foto"
        value={text}
        maxLength={MAX_PHOTO_TEXT_LENGTH}
        onChange={({ target }) => change({ text: target.value })}
      />
      <div className="flex gap-2">
        <QuorviSelect
          ariaLabel="Fuente del texto"
          modalTitle="Fuente del texto"
          modalZIndex="z-1000"
          value={fontFamily}
          options={FONTS}
          onChange={(font) => change({ fontFamily: font })}
        />
        <ColorPicker label="Color del texto" value={color} onChange={(next) => change({ color: next })} />
      </div>
      <p
        className="truncate text-center font-extrabold text-title"
        style={{ fontFamily: getWatermarkFontFamily(fontFamily) }}
      >
        {text || "Vista previa"}
      </p>
      <ImageSlider
        title="Tamaño del texto"
        label="tamaño del texto"
        value={textSize}
        min={MIN_TEXT_SIZE}
        max={MAX_TEXT_SIZE}
        step={0.1}
        formatValue={(size) => size.toFixed(1)}
        onChange={(size) => change({ textSize: size })}
      />
      <ImageSlider
        title={`Rotación · ${Math.round(rotation)}°`}
        sliderName="Rotación del texto"
        label="rotación del texto"
        value={Math.round(rotation)}
        min={0}
        max={360}
        onChange={(degrees) => change({ rotation: degrees })}
      />
      <p className="text-muted text-small">
        Mueve el texto con un dedo. Usa dos dedos sobre él para girarlo y cambiar su tamaño. Se incorpora a la foto al
        guardar.
      </p>
    </section>
  );
}
