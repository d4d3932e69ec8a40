import type { ComponentProps } from "react";
import { FieldFrame, FieldInput, FieldTextarea } from "./FieldFrame";
import { FIELD_STYLE } from "./fieldStyle";

interface FieldProps extends Omit<ComponentProps<typeof FieldFrame>, "isGroup" | "children"> {
  inputClassName?: string;
  /** A fault of the value besides `required` and `type`. It is shown once the form is sent. */
  fault?: string | false;
}

export function QuorviTextField({
  label,
  hint,
  error,
  className,
  inputClassName = "",
  fault,
  ...input
}: FieldProps & ComponentProps<"input">) {
  return (
    <FieldFrame id={input.id} label={label} hint={hint} error={error} className={className}>
      <FieldInput {...input} data-fault={fault || undefined} className={`${FIELD_STYLE} ${inputClassName}`} />
    </FieldFrame>
  );
}

export function QuorviTextArea({
  label,
  hint,
  error,
  className,
  inputClassName = "",
  fault,
  ...input
}: FieldProps & ComponentProps<"textarea">) {
  return (
    <FieldFrame id={input.id} label={label} hint={hint} error={error} className={className}>
      <FieldTextarea
        {...input}
        data-fault={fault || undefined}
        className={`resize-y py-2 ${FIELD_STYLE} ${inputClassName}`}
      />
    </FieldFrame>
  );
}

/** The browser draws its calendar, in the colours of the light or dark mode around it. */
export function QuorviDateTimeField(props: ComponentProps<typeof QuorviTextField>) {
  return <QuorviTextField type="datetime-local" {...props} />;
}
