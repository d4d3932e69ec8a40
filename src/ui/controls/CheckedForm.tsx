import type { ComponentProps } from "react";
import { checkFields } from "./fieldFaults";

interface CheckedFormProps extends Omit<ComponentProps<"form">, "onSubmit" | "noValidate"> {
  onSubmit: () => unknown;
  /** `onSubmit` finds the same faults and says more about them, mostly in a notice. */
  tellsFaults?: boolean;
}

/** Every form of the application: what is missing or wrong is said at its field, and the first of these has the focus. */
export function CheckedForm({ onSubmit, tellsFaults = false, ...form }: CheckedFormProps) {
  return (
    <form
      // Typed values aren't saved yet, even while no field has the focus.
      data-quorvi-update-block="true"
      {...form}
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        // A dialog that a form opened is drawn elsewhere, yet its events reach that form.
        event.stopPropagation();
        if (checkFields(event.currentTarget) || tellsFaults) onSubmit();
      }}
    />
  );
}
