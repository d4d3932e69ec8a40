/*
 * Draws the column of controls beside the picture in the image editor: proportions, place, zoom,
 * rotation, shape, flips and reset. No framing is kept here. Each control shows a value of the
 * `crop` it is given and sends back just the field it changes through `change`, so the new value
 * appears once the owner passes down a new `crop`. The cards for proportions and shapes are
 * memoized, because dragging or sliding changes `crop` many times a second while their own values
 * stay the same.
 */
import { FlipHorizontal2, FlipVertical2, RotateCcw } from "lucide-react";
import { memo } from "react";
import {
  getPremiumImageMaskStyle,
  type PremiumImageCrop,
  premiumImageAspectRatios,
  premiumImageMaskShapes,
} from "../../../store-design/imageFraming";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { PanelButton } from "../controls/PanelButton";
import { PremiumRangeField } from "../controls/PremiumRangeField";
import { PanelCard } from "../controls/panelParts";
import { Note } from "../inspector/InspectorParts";
import type { FramingActions } from "./useFraming";

export interface FramingControlsProps {
  crop: PremiumImageCrop;
  actions: FramingActions;
  /** True for the cover, whose proportions are decided by the store's style. */
  isCover: boolean;
  /** True for a cover whose photo fills its background, so that no shape is applied. */
  isBehindTexts: boolean;
}

export function FramingControls({ crop, actions, isCover, isBehindTexts }: FramingControlsProps) {
  // `sliderPresses` goes on the outer element, so it handles presses that bubble up from the
  // sliders inside. A press marks where an undo step begins; without it, the many values of one
  // slide could not be told apart from separate edits.
  const { change, reset, sliderPresses } = actions;
  return (
    <div
      {...sliderPresses}
      className="flex min-h-0 shrink-0 flex-col gap-3 overflow-y-auto border-line border-l p-4 *:shrink-0 lg:w-92"
    >
      <AspectRatios chosen={crop.aspectRatio} isCover={isCover} change={change} />
      <Placing crop={crop} change={change} />
      <Shapes mask={crop.mask} radius={crop.radius} isBehindTexts={isBehindTexts} change={change} />
      <div className="grid grid-cols-2 gap-1.5">
        <PanelButton icon={FlipVertical2} aria-pressed={crop.flipX} onClick={() => change({ flipX: !crop.flipX })}>
          Voltear H
        </PanelButton>
        <PanelButton icon={FlipHorizontal2} aria-pressed={crop.flipY} onClick={() => change({ flipY: !crop.flipY })}>
          Voltear V
        </PanelButton>
      </div>
      <PanelButton icon={RotateCcw} onClick={reset}>
        Restablecer encuadre
      </PanelButton>
    </div>
  );
}

/**
 * Each card takes only `change`, so that it depends on no other action.
 */
type Change = Pick<FramingActions, "change">;

interface AspectRatiosProps extends Change {
  chosen: PremiumImageCrop["aspectRatio"];
  isCover: boolean;
}

/**
 * Skips rendering while `chosen`, `isCover` and `change` are the same, which only helps as long as
 * `change` keeps its identity. Each button has a small frame in its own proportions, fitted into a
 * 20px square: 16 / 10 gives min(20, 32) = 20px wide and 12.5px high, while 4 / 5 would give 16px
 * by 20px. A choice without a ratio of its own is drawn as 16 / 10.
 */
const AspectRatios = memo(function AspectRatios({ chosen, isCover, change }: AspectRatiosProps) {
  return (
    <PanelCard
      title="Relacion de aspecto"
      text={isCover && "La portada conserva el formato del estilo de tu tienda; aquí solo cambia esta vista."}
    >
      <div className="grid grid-cols-2 gap-1.5">
        {premiumImageAspectRatios.map(({ id, label, ratio }) => (
          <PanelButton
            key={id}
            aria-pressed={id === chosen}
            onClick={() => change({ aspectRatio: id })}
            className="justify-start!"
            data-premium-builder-image-aspect={id}
          >
            <span aria-hidden className="grid size-5 shrink-0 place-items-center [container-type:size]">
              <span
                className="rounded-[2px] border-[1.5px] border-current"
                style={{ width: `min(100cqw, 100cqh * ${ratio || "16 / 10"})`, aspectRatio: ratio || "16 / 10" }}
              />
            </span>
            {label}
          </PanelButton>
        ))}
      </div>
    </PanelCard>
  );
});

/**
 * Takes the whole `crop` and is not memoized, since nearly every change made while dragging or
 * sliding is one it has to show. A drag leaves fractions in `x` and `y`; they are rounded for
 * display only, so 33.4 reads as 33% and stays 33.4 until the slider itself is moved.
 */
function Placing({ crop, change }: Change & { crop: PremiumImageCrop }) {
  return (
    <PanelCard>
      <PremiumRangeField
        label="Posicion horizontal"
        value={Math.round(crop.x)}
        min={-100}
        max={100}
        suffix="%"
        onChange={(x) => change({ x })}
      />
      <PremiumRangeField
        label="Posicion vertical"
        value={Math.round(crop.y)}
        min={-100}
        max={100}
        suffix="%"
        onChange={(y) => change({ y })}
      />
      <PremiumRangeField
        label="Zoom"
        value={crop.zoom}
        min={1}
        max={4}
        step={0.05}
        suffix="x"
        onChange={(zoom) => change({ zoom })}
      />
      <PremiumRangeField
        label="Rotacion"
        value={crop.rotation}
        min={-180}
        max={180}
        suffix="°"
        onChange={(rotation) => change({ rotation })}
      />
    </PanelCard>
  );
}

interface ShapesProps
  extends Change,
    Pick<PremiumImageCrop, "mask" | "radius">,
    Pick<FramingControlsProps, "isBehindTexts"> {}

/**
 * Takes `mask` and `radius` apart from the rest of the crop, so that moving or zooming the picture
 * doesn't draw every shape again. Each button previews its shape with the same mask style
 * function; the rounded one gets a radius of 24 there, whatever the current radius is, so that its
 * corners can be seen.
 */
const Shapes = memo(function Shapes({ mask, radius, isBehindTexts, change }: ShapesProps) {
  // The radius slider is left out for other shapes. Picking a shape sends only `mask`, so this
  // card doesn't touch the radius by itself.
  const hasCorners = mask === "rounded" || mask === "rectangle";
  return (
    <PanelCard
      title="Recorte con figuras"
      text="Aplica una mascara avanzada solo si la composicion la necesita."
      aside={<QuorviStatusBadge label="Avanzado" />}
    >
      <div className="grid grid-cols-2 gap-1.5">
        {premiumImageMaskShapes.map(({ id, label }) => (
          <PanelButton
            key={id}
            aria-pressed={id === mask}
            onClick={() => change({ mask: id })}
            className="justify-start!"
            data-premium-builder-image-mask={id}
          >
            <span
              aria-hidden
              className="size-5 shrink-0 bg-current/45"
              style={getPremiumImageMaskStyle({ mask: id, radius: id === "rounded" ? 24 : 0 })}
            />
            {label}
          </PanelButton>
        ))}
      </div>
      {hasCorners && (
        <PremiumRangeField
          label="Radio de esquinas"
          value={radius}
          min={0}
          max={50}
          suffix="%"
          onChange={(next) => change({ radius: next })}
        />
      )}
      {isBehindTexts && (
        <Note>En tu portada la foto llena el fondo, detrás de los textos; aquí la figura solo cambia esta vista.</Note>
      )}
    </PanelCard>
  );
});
