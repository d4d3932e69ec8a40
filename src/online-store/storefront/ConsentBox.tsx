import { type ReactNode, useState } from "react";
import { FieldFrame } from "../../ui/controls/FieldFrame";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";

/** The consent without which nothing is sent. It isn't stored, so the buyer is asked each time the form opens. */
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
