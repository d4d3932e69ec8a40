import {
  type ComponentProps,
  createContext,
  type ReactNode,
  type RefObject,
  type SyntheticEvent,
  use,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { findWholeField, readFault } from "./fieldFaults";

interface FieldFrameProps {
  /** The id of the control that the label names. Without it, the label names the control inside it. */
  id?: string;
  label?: ReactNode;
  hint?: ReactNode;
  /** Shown at once, whether or not the form was sent. */
  error?: ReactNode;
  className?: string;
  /** The controls inside have names of their own. */
  isGroup?: boolean;
  children: ReactNode;
}

/** Label, field and one line below it: what is wrong with it if something is, else the hint. */
export function FieldFrame({ id, label, hint, error, className = "", isGroup = false, children }: FieldFrameProps) {
  const messageId = useId();
  const foot = useRef<HTMLDivElement>(null);
  /** The control that kept the form from being sent, and why. */
  const [refused, setRefused] = useState<{ control: HTMLElement; fault: string }>();
  // A value can also come by itself, as with a contact that is chosen.
  useLayoutEffect(() => {
    if (refused && !readFault(refused.control)) setRefused(undefined);
  });
  const refuse = ({ target, currentTarget }: SyntheticEvent) => {
    if (!(target instanceof HTMLElement) || findWholeField(target) !== currentTarget) return;
    setRefused({ control: target, fault: readFault(target) });
  };
  const fault = error || refused?.fault;
  const message = fault || hint;
  const content = (
    <>
      {label && <span className="font-medium text-small">{label}</span>}
      <FieldMessage value={{ "aria-invalid": Boolean(fault), "aria-describedby": message ? messageId : undefined }}>
        <FieldFoot value={foot}>{children}</FieldFoot>
      </FieldMessage>
    </>
  );
  return (
    <div
      data-quorvi-field="true"
      onInvalidCapture={refuse}
      onInput={() => refused && setRefused(undefined)}
      className={`flex min-w-0 flex-col gap-1.5 ${className}`}
    >
      {isGroup ? (
        content
      ) : (
        <label htmlFor={id} className="contents">
          {content}
        </label>
      )}
      {message && (
        <span id={messageId} className={`text-small empty:hidden ${fault ? "text-bad" : "text-muted"}`}>
          {message}
        </span>
      )}
      <div ref={foot} aria-live="polite" className="contents" />
    </div>
  );
}

const FieldMessage = createContext<{ "aria-invalid"?: boolean; "aria-describedby"?: string }>({});

/** Attributes by which a control refers to its frame's hint or error. */
export const useFieldMessage = () => use(FieldMessage);

const FieldFoot = createContext<RefObject<HTMLElement | null> | null>(null);

/** Draws something below the frame's control, for the control itself, once that has been used. */
export function BelowField({ children }: { children: ReactNode }) {
  const foot = use(FieldFoot)?.current;
  return foot && createPortal(children, foot);
}

interface FaultMark {
  "data-fault"?: string;
}

export const FieldInput = (input: ComponentProps<"input"> & FaultMark) => <input {...input} {...useFieldMessage()} />;

export const FieldTextarea = (input: ComponentProps<"textarea"> & FaultMark) => (
  <textarea {...input} {...useFieldMessage()} />
);
