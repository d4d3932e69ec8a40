/*
 * Lets the owner choose how a section's picture fills its frame and which point of it stays in
 * view. The exported control reads two values from the settings and hands them to a memoized inner
 * part, which draws the choices. A click sends a patch upward; the control holds no state, so a
 * choice shows once the parent passes the changed settings back.
 */
import { memo } from "react";
import { type PremiumImageFocalPoint, premiumImageFocalPoints } from "../../../store-design/imageFraming";
import { PremiumField } from "./fields";
import { PremiumSegmentedControl } from "./PremiumSegmentedControl";

interface ImageFraming {
  imageFit?: "cover" | "contain";
  imageFocalPoint?: PremiumImageFocalPoint;
}

interface PremiumImageFramingControlProps {
  /** The settings of the section that has the picture. */
  settings: ImageFraming;
  /**
   * The patch holds only the field that was chosen, so the receiver has to merge it into the
   * settings.
   */
  onChange?: (patch: ImageFraming) => void;
}

const FITS = [
  { value: "cover", label: "Cubrir" },
  { value: "contain", label: "Contener" },
] as const;

/** Chooses which part of a picture is shown where it doesn't fit. The file itself isn't changed. */
export function PremiumImageFramingControl({ settings, onChange }: PremiumImageFramingControlProps) {
  const { imageFit, imageFocalPoint } = settings;
  // Passes the two values rather than the settings object, so a change to other settings doesn't
  // redraw the grid, as long as onChange stays the same function.
  return <Framing imageFit={imageFit} imageFocalPoint={imageFocalPoint} onChange={onChange} />;
}

interface FramingProps extends ImageFraming, Pick<PremiumImageFramingControlProps, "onChange"> {}

/**
 * Absent values are shown as "cover" and "center", but these defaults aren't reported through
 * onChange until someone picks them.
 */
const Framing = memo(function Framing({ imageFit = "cover", imageFocalPoint = "center", onChange }: FramingProps) {
  return (
    <div
      data-premium-builder-image-focal-control="true"
      className="flex flex-col gap-3 rounded-control border border-line p-3"
    >
      <div>
        <p className="font-medium text-small">Encuadre</p>
        <p className="text-caption text-muted">
          Ajusta como se recorta la imagen publicada sin modificar el archivo original.
        </p>
      </div>
      <PremiumField isGroup label="Ajuste">
        <PremiumSegmentedControl
          columns={2}
          label="image-fit"
          value={imageFit}
          options={FITS}
          onChange={(fit) => onChange?.({ imageFit: fit })}
        />
      </PremiumField>
      <PremiumField isGroup label="Punto focal">
        <div data-premium-builder-image-focal-grid="true" className="grid grid-cols-3 gap-1">
          {premiumImageFocalPoints.map(({ id, label }) => (
            <button
              key={id}
              type="button"
              aria-pressed={id === imageFocalPoint}
              data-premium-builder-image-focal-point={id}
              onClick={() => onChange?.({ imageFocalPoint: id })}
              className={`min-h-8 rounded-[6px] border px-1 font-medium text-caption pointer-coarse:min-h-11 ${id === imageFocalPoint ? "border-transparent bg-chosen text-on-chosen" : "border-line text-muted hover:text-ink"}`}
            >
              {label}
            </button>
          ))}
        </div>
      </PremiumField>
    </div>
  );
});
