/*
 * Offers a form option that gives goods an internal code, and a button that opens the dialog with
 * its QR picture. The switch position and the code come in as props, and a change goes out through
 * onToggle. Just the open or closed state of the dialog is kept here.
 */
import { QrCode } from "lucide-react";
import { useState } from "react";
import { sanitizeInternalQrCode } from "../../core/rules/productCodes";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { FormOption } from "../editor/form/FormOption";
import type { FormStore } from "../editor/form/formStore";
import { InternalQrDialog } from "./InternalQrDialog";
import type { InternalQrFields } from "./internalQrCodes";

interface InternalQrToggleProps extends InternalQrFields, Pick<FormStore, "showNotification"> {
  /**
   * The owner must answer by changing internalQrEnabled and internalQrCode, because nothing here
   * generates or deletes a code.
   */
  onToggle: (isOn: boolean) => void;
  /** The word for what gets the code: "producto" or "variable". */
  kind?: string;
  /** The name that stands above the picture. */
  name: string;
}

/** Switches an internal QR code on or off, for goods without a printed code. */
export function InternalQrToggle({
  internalQrEnabled,
  internalQrCode,
  onToggle,
  kind = "producto",
  name,
  showNotification,
}: InternalQrToggleProps) {
  const [isShown, setIsShown] = useState(false);
  // An empty result means that there is no usable code yet: the text says "Generando...", the
  // button is disabled and the dialog isn't rendered, even if isShown is true.
  const code = sanitizeInternalQrCode(internalQrCode);
  return (
    <FormOption
      label={`Asignar un codigo interno a ${kind === "variable" ? "esta" : "este"} ${kind} y gestionar por medio de codigo QR.`}
      description="Quorvi genera un codigo unico de esta tienda para que el carrito lo detecte al escanear."
      isOn={internalQrEnabled}
      onChange={onToggle}
    >
      <div className="flex flex-wrap items-center justify-between gap-2">
        <span className="min-w-0 break-all font-mono text-small">{code || "Generando..."}</span>
        <QuorviSecondaryButton icon={QrCode} disabled={!code} onClick={() => setIsShown(true)}>
          Ver QR
        </QuorviSecondaryButton>
      </div>
      {isShown && code && (
        <InternalQrDialog
          code={code}
          label={name.trim() || (kind === "producto" ? "Producto" : "Variable")}
          showNotification={showNotification}
          onClose={() => setIsShown(false)}
        />
      )}
    </FormOption>
  );
}
