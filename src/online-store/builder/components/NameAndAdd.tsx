import { Plus } from "lucide-react";
import { useState } from "react";
import { FIELD } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";

interface NameAndAddProps {
  label: string;
  placeholder: string;
  /** The text of the button. */
  action: string;
  disabled?: boolean;
  /** True when nothing can be added without a name. */
  needsName?: boolean;
  /** Returns whether it was added. If it wasn't, the typed name stays in the field. */
  onAdd: (name: string) => boolean;
}

export function NameAndAdd(props: NameAndAddProps) {
  const { label, placeholder, action, disabled = false, needsName = false, onAdd } = props;
  const [name, setName] = useState("");
  const canAdd = !disabled && (name.trim() !== "" || !needsName);
  const add = () => {
    if (canAdd && onAdd(name)) setName("");
  };
  return (
    <div className="flex gap-2">
      <input
        aria-label={label}
        placeholder={placeholder}
        maxLength={120}
        autoComplete="off"
        value={name}
        onChange={({ target }) => setName(target.value)}
        onKeyDown={({ key }) => key === "Enter" && add()}
        className={FIELD}
      />
      <PanelButton icon={Plus} disabled={!canAdd} onClick={add} className="shrink-0">
        {action}
      </PanelButton>
    </div>
  );
}
