import type { ReactNode } from "react";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";

interface FormOptionProps {
  label: string;
  description?: string;
  isOn: boolean;
  onChange: (isOn: boolean) => void;
  children?: ReactNode;
}

/** An option that few products need. It is a switch in the list of options, and shows its fields once it is on. */
export function FormOption({ label, description, isOn, onChange, children }: FormOptionProps) {
  return (
    <div className="border-line border-t px-3 py-2 first:border-t-0">
      <QuorviSwitch
        label={label}
        description={description}
        checked={isOn}
        onChange={({ target }) => onChange(target.checked)}
      />
      {isOn && children && (
        <div className="grid grid-rows-[1fr] transition-[grid-template-rows,opacity] duration-200 motion-safe:starting:grid-rows-[0fr] motion-safe:starting:opacity-0">
          {/* This leaves room for the ring around a focused field, which would be cut off otherwise. */}
          <div className="-mx-1 flex min-h-0 flex-col gap-4 overflow-hidden px-1 pt-3 pb-1">{children}</div>
        </div>
      )}
    </div>
  );
}
