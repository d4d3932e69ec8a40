import type { InputHTMLAttributes, ReactNode, TextareaHTMLAttributes } from "react";

interface FieldProps {
  id?: string;
  label?: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  className?: string;
  inputClassName?: string;
}

const INPUT_STYLE =
  "w-full min-h-11 rounded-control border bg-surface px-3 py-2 text-input text-ink placeholder:text-muted focus:outline-2 focus:outline-offset-[-1px] disabled:cursor-not-allowed disabled:bg-surface-2 disabled:text-muted";

function chooseInputStyle(error: ReactNode, className = ""): string {
  const tone = error ? "border-bad focus:outline-bad" : "border-line focus:outline-ink";
  return `${INPUT_STYLE} ${tone} ${className}`;
}

export function QuorviTextField({
  id,
  label,
  hint,
  error,
  className,
  inputClassName,
  ...input
}: FieldProps & InputHTMLAttributes<HTMLInputElement>) {
  return (
    <FieldFrame id={id} label={label} hint={hint} error={error} className={className}>
      <input {...input} {...describeField({ id, hint, error })} className={chooseInputStyle(error, inputClassName)} />
    </FieldFrame>
  );
}

export function QuorviTextArea({
  id,
  label,
  hint,
  error,
  className,
  inputClassName,
  ...input
}: FieldProps & TextareaHTMLAttributes<HTMLTextAreaElement>) {
  return (
    <FieldFrame id={id} label={label} hint={hint} error={error} className={className}>
      <textarea
        {...input}
        {...describeField({ id, hint, error })}
        className={`resize-y ${chooseInputStyle(error, inputClassName)}`}
      />
    </FieldFrame>
  );
}

/** Browsers draw their own calendar for it; in the dark they would hide its icon. */
export function QuorviDateTimeField({ inputClassName = "", ...props }: Parameters<typeof QuorviTextField>[0]) {
  return <QuorviTextField type="datetime-local" {...props} inputClassName={`quorvi-native-date ${inputClassName}`} />;
}

function getMessageId(id: string | undefined): string | undefined {
  return id ? `${id}-message` : undefined;
}

function describeField({ id, hint, error }: FieldProps) {
  return { id, "aria-describedby": error || hint ? getMessageId(id) : undefined, "aria-invalid": Boolean(error) };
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
