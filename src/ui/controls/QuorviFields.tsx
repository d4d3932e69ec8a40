import type { ComponentProps } from "react";
import { FieldFrame, useFieldMessage } from "./FieldFrame";
import { FIELD_STYLE } from "./fieldStyle";

interface FieldProps extends Omit<ComponentProps<typeof FieldFrame>, "isGroup" | "children"> {
  inputClassName?: string;
  /** What is wrong with the value, beyond `required` and `type`. It is said once the form is sent. */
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
      <Input {...input} data-fault={fault || undefined} className={`${FIELD_STYLE} ${inputClassName}`} />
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
      <Textarea
        {...input}
        data-fault={fault || undefined}
        className={`resize-y py-2 ${FIELD_STYLE} ${inputClassName}`}
      />
    </FieldFrame>
  );
}

interface FloatingFieldProps extends Omit<ComponentProps<"input">, "placeholder"> {
  label: string;
}

/** Where a label above each field would take too much room: it stands in the empty field, and small above what is typed. */
export function QuorviFloatingField({ label, className, ...input }: FloatingFieldProps) {
  return (
    <FieldFrame className={className}>
      <span className="relative flex">
        <Input
          {...input}
          aria-label={label}
          placeholder={label}
          className={`peer ${FIELD_STYLE} min-h-13 not-placeholder-shown:pt-4`}
        />
        <span
          aria-hidden
          className="pointer-events-none absolute inset-x-3 top-1.5 truncate text-caption text-muted peer-placeholder-shown:hidden"
        >
          {label}
        </span>
      </span>
    </FieldFrame>
  );
}

/** The browser draws its calendar, in the colours of the light or dark mode around it. */
export function QuorviDateTimeField(props: ComponentProps<typeof QuorviTextField>) {
  return <QuorviTextField type="datetime-local" {...props} />;
}

type DataAttributes = Readonly<Record<`data-${string}`, string | undefined>>;

const Input = (input: ComponentProps<"input"> & DataAttributes) => <input {...input} {...useFieldMessage()} />;
const Textarea = (input: ComponentProps<"textarea"> & DataAttributes) => <textarea {...input} {...useFieldMessage()} />;
