import { type ComponentProps, useId } from "react";
import { TouchSafeRangeInput } from "../controls/TouchSafeRangeInput";
import { StepperControl } from "./StepperControl";

interface ImageSliderProps extends ComponentProps<typeof StepperControl> {
  title: string;
  /** The slider's name, if the title changes with the value. */
  sliderName?: string;
}

/** A measure of a picture: roughly by its slider, exactly by its buttons. */
export function ImageSlider({ title, sliderName, ...control }: ImageSliderProps) {
  const { value, min, max, step, onChange } = control;
  const id = useId();
  return (
    <div className="grid grid-cols-[1fr_auto] items-center gap-x-4">
      <label htmlFor={id} className="col-span-2 font-medium text-small">
        {title}
      </label>
      <TouchSafeRangeInput
        id={id}
        aria-label={sliderName}
        value={value}
        min={min}
        max={max}
        step={step}
        onChangeValue={onChange}
        className="h-9 pointer-coarse:h-11"
      />
      <StepperControl {...control} />
    </div>
  );
}
