/*
 * Shows the controls for editing a picture: text, background, tint, size and position. It holds no
 * state of its own. A control reports the one field it changes, and the caller merges that into
 * the state and passes it back. Which of the optional sections appear is up to the caller, while
 * size and position are shown in any case.
 */
import type { ReactNode } from "react";
import { normalizeHexColor } from "../../core/rules/colours";
import { QuorviSegmentedControl } from "../controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../controls/QuorviToggles";
import { ColorCodeField } from "./ColorCodeField";
import { ColorPicker } from "./ColorPicker";
import { ImageSlider } from "./ImageSlider";
import { clampLogoScale, formatLogoScale, MAX_LOGO_OFFSET, MAX_LOGO_SCALE, MIN_LOGO_SCALE } from "./logoFrame";
import { ProductPhotoTextControls } from "./photoText/ProductPhotoTextControls";
import type { ProductPhotoText } from "./photoText/productPhotoText";

/**
 * The settings as the controls show them, which isn't yet what can be drawn: a colour may be half
 * typed, so whoever draws has to check it first.
 */
export interface LogoEditorState {
  scale: number;
  offsetX: number;
  offsetY: number;
  /**
   * Switching to "transparent" leaves backgroundColor as it is, so switching back brings the
   * earlier colour again.
   */
  backgroundMode: "color" | "transparent";
  /** Colours hold also what isn't a colour yet, while it is typed. */
  backgroundColor: string;
  /**
   * While this is off, the colour stays in the state and is still shown, but its fields are
   * disabled.
   */
  tintEnabled: boolean;
  tintColor: string;
  /** Nothing while the photo has no text. */
  photoText: ProductPhotoText | undefined;
}

interface LogoEditorControlsProps {
  state: LogoEditorState;
  /**
   * Gets just the changed field, such as a new scale alone. The caller must keep the others, or
   * they would be lost.
   */
  onChange: (change: Partial<LogoEditorState>) => void;
  isBusy: boolean;
  /**
   * This and the next two decide which sections are shown. Hiding a section changes nothing in the
   * state.
   */
  hasBackground: boolean;
  hasTint: boolean;
  hasText: boolean;
}

/**
 * Kept as constants so that the values have the exact types of backgroundMode and not just string.
 */
const BACKGROUND_MODES = [
  { value: "transparent", label: "PNG/transparente" },
  { value: "color", label: "Fondo de color" },
] as const;

/**
 * Shared by both directions and even on both sides, so a picture that isn't moved has its thumb in
 * the middle.
 */
const OFFSET_RANGE = { min: -MAX_LOGO_OFFSET, max: MAX_LOGO_OFFSET };

/**
 * The picker and the code field beside it edit the same colour. The field gets the raw text so
 * that typing can go on, while the background's picker gets black as long as that text is no
 * colour: "#12" shows as "#000000". The size is clamped again after the slider and its buttons,
 * whereas the offsets rely on the limits given to these.
 */
export function LogoEditorControls(props: LogoEditorControlsProps) {
  const { state, onChange, isBusy, hasBackground, hasTint, hasText } = props;
  const { scale, offsetX, offsetY, backgroundMode, backgroundColor, tintEnabled, tintColor } = state;
  // While busy, inert keeps clicks and keyboard focus away from the whole group, so the controls
  // needn't be disabled one by one. The opacity just makes this visible.
  return (
    <div inert={isBusy} className={`flex flex-col gap-4 ${isBusy ? "opacity-60" : ""}`}>
      {hasText && (
        <ProductPhotoTextControls value={state.photoText} onChange={(photoText) => onChange({ photoText })} />
      )}
      {hasBackground && (
        <ColourBox title="Fondo del logo" hint="Para mejor calidad visual, usa PNG si quieres conservar transparencia.">
          <QuorviSegmentedControl
            aria-label="Fondo del logo"
            value={backgroundMode}
            onChange={(mode) => onChange({ backgroundMode: mode })}
            options={BACKGROUND_MODES}
          />
          {backgroundMode === "color" && (
            <div className="flex gap-2">
              <ColorPicker
                label="Fondo del logo"
                value={normalizeHexColor(backgroundColor) || "#000000"}
                onChange={(color) => onChange({ backgroundColor: color })}
              />
              <ColorCodeField
                label="Código del color de fondo"
                value={backgroundColor}
                onChange={(color) => onChange({ backgroundColor: color })}
              />
            </div>
          )}
        </ColourBox>
      )}
      {hasTint && (
        <ColourBox
          title="Color visual del logo"
          hint="Para PNG monocromatico. El color se aplica solo sobre la silueta visible."
        >
          <QuorviSwitch
            label="Aplicar color al logo"
            checked={tintEnabled}
            onChange={({ target }) => onChange({ tintEnabled: target.checked })}
          />
          <div className="flex gap-2">
            <ColorPicker
              label="Color visual del logo"
              value={tintColor}
              onChange={(color) => onChange({ tintColor: color })}
              disabled={!tintEnabled}
            />
            <ColorCodeField
              label="Código del color del logo"
              value={tintColor}
              onChange={(color) => onChange({ tintColor: color })}
              disabled={!tintEnabled}
            />
          </div>
        </ColourBox>
      )}
      <ImageSlider
        title="Tamano"
        label="tamano"
        value={scale}
        min={MIN_LOGO_SCALE}
        max={MAX_LOGO_SCALE}
        step={0.01}
        formatValue={formatLogoScale}
        onChange={(value) => onChange({ scale: clampLogoScale(value) })}
      />
      <ImageSlider
        {...OFFSET_RANGE}
        title="Mover horizontal"
        label="movimiento horizontal"
        value={offsetX}
        onChange={(value) => onChange({ offsetX: value })}
      />
      <ImageSlider
        {...OFFSET_RANGE}
        title="Mover vertical"
        label="movimiento vertical"
        value={offsetY}
        onChange={(value) => onChange({ offsetY: value })}
      />
    </div>
  );
}

/**
 * A framed group with a heading and a hint. The title also names the section for screen readers.
 */
function ColourBox({ title, hint, children }: { title: string; hint: string; children: ReactNode }) {
  return (
    <section aria-label={title} className="flex flex-col gap-3 rounded-card border border-line p-3">
      <div>
        <h3 className="font-semibold">{title}</h3>
        <p className="text-muted text-small">{hint}</p>
      </div>
      {children}
    </section>
  );
}
