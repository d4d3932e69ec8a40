import { type ReactNode, useState } from "react";
import { FieldFrame } from "../../ui/controls/FieldFrame";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";

/** Without it nothing is sent. It isn't kept: whoever opens the form again is asked again. */
export function ConsentBox({ className, children }: { className?: string; children: ReactNode }) {
  const [isGiven, setIsGiven] = useState(false);
  return (
    <FieldFrame isGroup className={className}>
      <QuorviCheckbox
        label={children}
        checked={isGiven}
        data-fault={isGiven ? undefined : "Sin tu permiso no podemos guardar estos datos."}
        onChange={({ target }) => setIsGiven(target.checked)}
      />
    </FieldFrame>
  );
}
