/*
 * Lets a person choose a colour in several ways that share one state: presets, a mixer, number
 * fields, a code field and the colours saved on the device. Valid choices pass through one
 * function, which updates the state and tells the caller at once, so there is nothing left to hand
 * over at the end. Closing therefore just decides whether the last colour is also remembered. Hue,
 * saturation and brightness are held beside the code, because a code alone can't tell the hue of a
 * grey.
 */
import { Check } from "lucide-react";
import { useState } from "react";
import { getSwatchContrastColor, hexToRgb, parseHexColor, type Rgb, rgbToHex } from "../../core/rules/colours";
import { FIELD_STYLE } from "../controls/fieldStyle";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../controls/QuorviButtons";
import { ModalActions } from "../modal/ModalActions";
import { QuorviModal } from "../modal/QuorviModal";
import { ColorCodeField } from "./ColorCodeField";
import { ColorSurface } from "./ColorSurface";
import { colorHistoryStore } from "./colorHistoryStore";
import { colorPickerPresets, mixPickerColor, type PickerColor, readPickerColor } from "./pickerColor";

interface ColorPickerModalProps {
  initialValue: string;
  onChange: (color: string) => void;
  onClose: () => void;
  label: string;
  zIndex: string;
}

export function ColorPickerModal({ initialValue, onChange, onClose, label, zIndex }: ColorPickerModalProps) {
  // Read once, on mounting. The caller's value changes with each colour told, and reading it again
  // would set the hue of a grey back to 0.
  const [color, setColor] = useState(() => readPickerColor(initialValue));
  const [savedColors, setSavedColors] = useState(colorHistoryStore.read);

  // For colours that are complete. The caller gets just the code, while the mixer's position stays
  // here.
  const apply = (next: PickerColor) => {
    setColor(next);
    onChange(next.hex);
  };
  // Takes typed text as well as codes. "#0f76" is no colour, so it is kept as the code for the
  // field to show, the mixer stays where it was, and the caller hears nothing.
  const applyText = (text: string) => {
    if (parseHexColor(text)) apply(readPickerColor(text));
    else setColor({ ...color, hex: text });
  };
  // Without an argument it saves the current colour. Text that isn't a colour is left out, so
  // closing in the middle of typing saves nothing.
  const remember = (text = color.hex) => {
    const hex = parseHexColor(text);
    // The new colour goes in front, and the list shown is the one the store gives back, so both
    // stay the same.
    if (hex) setSavedColors(colorHistoryStore.write([hex, ...savedColors]));
  };
  // Used by "Listo" and by the dialog's own ways of closing. "Cancelar" calls onClose directly and
  // so skips the saving, but it doesn't take back colours that were told or saved before.
  const finish = () => {
    remember();
    onClose();
  };

  return (
    <QuorviModal
      isOpen
      onClose={finish}
      title={label}
      maxWidth="sm:max-w-md"
      zIndex={zIndex}
      backLayerId={`quorvi-color-picker-${label}`}
      backLayerLabel="Selector de color"
      bodyClassName="flex flex-col gap-4"
    >
      <div className="flex items-center justify-between gap-4">
        <div>
          <h3 className="font-semibold">Color personalizado</h3>
          <p className="text-muted text-small">Mezcla, guarda y reutiliza colores dentro de Quorvi.</p>
        </div>
        <div
          role="img"
          aria-label="Vista previa del color actual"
          className="grid size-14 shrink-0 place-items-center rounded-card border border-line font-bold text-title"
          style={{ background: color.hex, color: getSwatchContrastColor(color.hex) }}
        >
          A
        </div>
      </div>
      <div className="grid grid-cols-8">
        {colorPickerPresets.map((preset) => (
          <Swatch
            key={preset}
            color={preset}
            name={`Color ${preset}`}
            isChosen={preset === color.hex}
            onChoose={() => {
              applyText(preset);
              // The preset is passed along, since color.hex still holds the colour from before
              // this tap until the next render.
              remember(preset);
            }}
          />
        ))}
      </div>
      <ColorMixer color={color} onMix={apply} />
      <ColorFields hex={color.hex} onChange={applyText} />
      <section aria-label="Mis colores" className="flex flex-col gap-1">
        <div className="flex items-center justify-between">
          <h3 className="font-semibold">Mis colores</h3>
          <QuorviSecondaryButton onClick={() => remember()}>Guardar</QuorviSecondaryButton>
        </div>
        {savedColors.length ? (
          <div className="grid grid-cols-8">
            {savedColors.map((saved) => (
              <Swatch key={saved} color={saved} name={`Usar ${saved}`} onChoose={() => applyText(saved)} />
            ))}
          </div>
        ) : (
          <p className="text-muted text-small">Guarda colores para reutilizarlos.</p>
        )}
      </section>
      <ModalActions>
        <QuorviSecondaryButton onClick={onClose}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={finish}>Listo</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

/**
 * Laid over the paleness and the pure colour, as the first background is drawn on top. Together
 * they make the top right corner pure, the left edge run from white to black, and the bottom
 * black.
 */
const DARKNESS = "linear-gradient(to top, #000, transparent)";
const PALENESS = "linear-gradient(to right, #fff, transparent)";
/**
 * Seven stops lie 60° apart, so the colour at a height matches the hue there: a third of the way
 * down is green, at 120°. Red stands at both ends, as 0° and 360° are the same hue.
 */
const RAINBOW = "linear-gradient(#f00, #ff0, #0f0, #0ff, #00f, #f0f, #f00)";

/**
 * Two surfaces change one colour: the field sets saturation and brightness and keeps the hue, the
 * strip sets the hue and keeps the other two. Brightness grows upwards while y grows downwards,
 * hence the reversal: saturation 25 and brightness 80 put the thumb at x 0.25 and y 0.2.
 */
function ColorMixer({ color, onMix }: { color: PickerColor; onMix: (color: PickerColor) => void }) {
  const { hex, hue, saturation, brightness } = color;
  // Depends on the hue alone, so the field keeps its colour even where the thumb stands on grey or
  // black.
  const pureColor = mixPickerColor(hue, 100, 100).hex;
  return (
    <div className="flex h-44 min-h-36 gap-4">
      <ColorSurface
        label="Mezclador de saturacion y brillo"
        valueText={`Saturación ${Math.round(saturation)} %, brillo ${Math.round(brightness)} %`}
        value={saturation}
        maxValue={100}
        point={{ x: saturation / 100, y: 1 - brightness / 100 }}
        onMove={({ x, y }) => onMix(mixPickerColor(hue, x * 100, 100 - y * 100))}
        color={hex}
        background={`${DARKNESS}, ${PALENESS}, ${pureColor}`}
        className="flex-1 cursor-crosshair"
      />
      <ColorSurface
        label="Tono"
        valueText={`${hue}°`}
        value={hue}
        maxValue={360}
        point={{ x: 0.5, y: hue / 360 }}
        onMove={({ y }) => onMix(mixPickerColor(Math.round(y * 360), saturation, brightness))}
        color={pureColor}
        background={RAINBOW}
        className="w-11 cursor-ns-resize"
      />
    </div>
  );
}

/** Red, green and blue ("verde" and "azul"), or all in one code. */
function ColorFields({ hex, onChange }: { hex: string; onChange: (hex: string) => void }) {
  // Changing one channel builds a whole code from the three: "#0f766e" is 15, 118 and 110, and
  // green set to 119 gives "#0f776e". An emptied number field counts as 0. The result goes through
  // the same function as typed codes, so the mixer moves too.
  const rgb = hexToRgb(hex);
  const channels: { name: string; part: keyof Rgb }[] = [
    { name: "R", part: "red" },
    { name: "V", part: "green" },
    { name: "A", part: "blue" },
  ];
  return (
    <div className="flex flex-wrap gap-2 text-center">
      {channels.map(({ name, part }) => (
        <label key={name} className="flex min-w-0 grow basis-[3.25rem] flex-col gap-1 font-medium text-small">
          {name}
          <input
            type="number"
            min={0}
            max={255}
            aria-label={`${name} RGB`}
            value={rgb[part]}
            onChange={({ target }) => onChange(rgbToHex({ ...rgb, [part]: Number(target.value) }))}
            className={`${FIELD_STYLE} px-1 text-center tabular-nums`}
          />
        </label>
      ))}
      <div className="flex min-w-0 grow-2 basis-[6rem] flex-col gap-1 font-medium text-small">
        <span aria-hidden>HEX</span>
        <ColorCodeField label="Codigo hexadecimal" value={hex} onChange={onChange} className="px-1 text-center" />
      </div>
    </div>
  );
}

interface SwatchProps {
  color: string;
  name: string;
  /**
   * Left out for saved colours. Then aria-pressed isn't rendered either, and the button isn't
   * announced as a toggle.
   */
  isChosen?: boolean;
  onChoose: () => void;
}

/**
 * The button is larger than the patch of colour inside it, to be easier to hit. The check takes
 * its colour from the text colour, which is chosen to contrast with the patch.
 */
function Swatch({ color, name, isChosen, onChoose }: SwatchProps) {
  return (
    <button
      type="button"
      title={color}
      aria-label={name}
      aria-pressed={isChosen}
      onClick={onChoose}
      className="grid h-11 place-items-center rounded-control"
    >
      <span
        className={`grid size-8 place-items-center rounded-control border border-line ${isChosen ? "outline-2 outline-ink outline-offset-2" : ""}`}
        style={{ background: color, color: getSwatchContrastColor(color) }}
      >
        {isChosen && <Check size={18} aria-hidden />}
      </span>
    </button>
  );
}
