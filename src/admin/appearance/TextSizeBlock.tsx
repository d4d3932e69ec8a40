/*
 * Lets the user pick a text scale with a slider or with three usual sizes. Both controls go
 * through the same clamping before the value reaches the parent, which holds the scale and passes
 * it back.
 */
import { clampTextScale, LARGEST_TEXT_SCALE, SMALLEST_TEXT_SCALE } from "../../core/rules/textScale";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { TouchSafeRangeInput } from "../../ui/controls/TouchSafeRangeInput";

interface TextSizeBlockProps {
  /**
   * A factor, not a percentage: 1.08 is displayed as 108%.
   */
  scale: number;
  onChange: (scale: number) => void;
  restaurantMode: boolean;
}

/**
 * The first and last entries reuse the slider's limits, so they follow when those limits change.
 * The middle value is fixed and has to stay between them.
 */
const USUAL_SCALES = [
  { value: SMALLEST_TEXT_SCALE, label: "Normal" },
  { value: 1.08, label: "Grande" },
  { value: LARGEST_TEXT_SCALE, label: "Maximo" },
];

/** Edits the text size on this device. Two sample lines show it before it applies. */
export function TextSizeBlock({ scale, onChange, restaurantMode }: TextSizeBlockProps) {
  const change = (value: number) => onChange(clampTextScale(value));
  const limit = restaurantMode
    ? "El límite protege tableros operativos, pedidos y modales."
    : "El limite protege tableros, carrito y modales.";
  // The sample lines multiply their base sizes by the chosen scale. At 1.08 the first is 0.875 ×
  // 1.08 = 0.945rem and the second 0.75 × 1.08 = 0.81rem.
  return (
    <SettingsBlock title="Tamaño de textos" text={`Aumenta la letra general de Quorvi en este dispositivo. ${limit}`}>
      <div className="flex items-center gap-3">
        <TouchSafeRangeInput
          aria-label="Tamaño de textos de Quorvi"
          min={SMALLEST_TEXT_SCALE}
          max={LARGEST_TEXT_SCALE}
          step={0.02}
          value={scale}
          onChangeValue={change}
          className="h-11 flex-1"
        />
        <output className="w-[3.5em] shrink-0 text-right font-semibold tabular-nums">{Math.round(scale * 100)}%</output>
      </div>
      <QuorviSegmentedControl aria-label="Tamaños usuales" value={scale} options={USUAL_SCALES} onChange={change} />
      <div className="rounded-control bg-surface-2 p-3">
        <p className="font-semibold" style={{ fontSize: `${0.875 * scale}rem` }}>
          Vista previa de lectura
        </p>
        <p className="text-muted" style={{ fontSize: `${0.75 * scale}rem` }}>
          Quorvi ajusta la escala sin cambiar tus datos ni {restaurantMode ? "el menú digital" : "el catalogo publico"}.
        </p>
      </div>
    </SettingsBlock>
  );
}
