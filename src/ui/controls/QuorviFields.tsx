import type { ComponentProps, ReactNode } from "react";
import { FIELD_STYLE } from "./fieldStyle";

interface FieldProps {
  id?: string;
  label?: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  className?: string;
  inputClassName?: string;
}

export function QuorviTextField({
  label,
  hint,
  error,
  className,
  inputClassName = "",
  ...input
}: FieldProps & ComponentProps<"input">) {
  const field = { id: input.id, label, hint, error, className };
  return (
    <FieldFrame {...field}>
      <input {...input} {...describeField(field)} className={`${FIELD_STYLE} ${inputClassName}`} />
    </FieldFrame>
  );
}

export function QuorviTextArea({
  label,
  hint,
  error,
  className,
  inputClassName = "",
  ...input
}: FieldProps & ComponentProps<"textarea">) {
  const field = { id: input.id, label, hint, error, className };
  return (
    <FieldFrame {...field}>
      <textarea {...input} {...describeField(field)} className={`resize-y py-2 ${FIELD_STYLE} ${inputClassName}`} />
    </FieldFrame>
  );
}

/** The browser draws its calendar, in the colours of the light or dark mode around it. */
export function QuorviDateTimeField(props: ComponentProps<typeof QuorviTextField>) {
  return <QuorviTextField type="datetime-local" {...props} />;
}

function describeField({ id, hint, error }: FieldProps) {
  return { "aria-describedby": error || hint ? getMessageId(id) : undefined, "aria-invalid": Boolean(error) };
}

function getMessageId(id: string | undefined): string | undefined {
  return id && `${id}-message`;
}

/** Label, field and one line below it: the error if there is one, else the hint. */
function FieldFrame({ id, label, hint, error, className = "", children }: FieldProps & { children: ReactNode }) {
  return (
    <label htmlFor={id} className={`flex min-w-0 flex-col gap-1.5 ${className}`}>
      {label && <span className="font-medium text-small">{label}</span>}
      {children}
      {(error || hint) && (
        <span id={getMessageId(id)} className={`text-small ${error ? "text-bad" : "text-muted"}`}>
          {error || hint}
        </span>
      )}
    </label>
  );
}
