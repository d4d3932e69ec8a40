/*
 * Draws two small questions around scanning: how many units a code stands for, and whether codes
 * are read once or one after the other. Neither dialog closes itself or stores the answer. They
 * report through callbacks, and the owner decides when to take them away.
 */
import { useState } from "react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { UnitStepper } from "../../ui/controls/UnitStepper";
import { FormDialog } from "../../ui/modal/FormDialog";
import { QuorviModal } from "../../ui/modal/QuorviModal";

interface CodeQuantityPromptProps {
  code: string;
  /**
   * Only the starting value: a later change doesn't replace what is already typed.
   */
  suggestedQuantity: number;
  /**
   * Receives at least 1, whatever was typed.
   */
  onConfirm: (quantity: number) => void;
  onClose: () => void;
}

/** Asks how many units carry the code that was just read. The camera pauses behind the dialog. */
export function CodeQuantityPrompt({ code, suggestedQuantity, onConfirm, onClose }: CodeQuantityPromptProps) {
  // Kept as text so that the field can be empty while a new number is typed.
  const [typed, setTyped] = useState(String(suggestedQuantity));
  // An empty or unreadable text gives 1, and so do "0" and "-3". "2.5" stays 2.5, since nothing is
  // rounded here.
  const quantity = Math.max(1, Number(typed) || 1);
  return (
    <FormDialog
      title="Cantidad para este código"
      zIndex="z-780"
      maxWidth="sm:max-w-md"
      backLayerId="inventory:code-quantity"
      backLayerLabel="Cantidad para este código"
      backLayerPriority={1_210}
      submitLabel="Agregar código"
      onSubmit={() => onConfirm(quantity)}
      onClose={onClose}
    >
      <p>
        <span className="block text-muted text-small">Código leido</span>
        <span className="break-all font-mono font-semibold text-input">{code}</span>
      </p>
      <UnitStepper name="este código" min={1} autoFocus value={typed} onChange={setTyped} />
    </FormDialog>
  );
}

interface ScanTypeChooserProps {
  /**
   * In the scanning hook "multi" turns on continuous reading, where a repeated code within a short
   * time is ignored. "single" turns it off, and the camera closes after the first code.
   */
  onChoose: (type: "single" | "multi") => void;
  onClose: () => void;
}

/** Asks whether all units of a delivery carry the same code. */
export function ScanTypeChooser({ onChoose, onClose }: ScanTypeChooserProps) {
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="¿Que tipo de escaneo deseas realizar?"
      maxWidth="sm:max-w-sm"
      backLayerId="inventory:scan-type"
      backLayerLabel="Tipo de escaneo"
      bodyClassName="flex flex-col gap-3"
    >
      <p className="text-muted">
        Revisa tus códigos. Si todos tienen el mismo numero, usa código unico. Si los códigos varian, debes escanear uno
        a uno.
      </p>
      <QuorviPrimaryButton onClick={() => onChoose("single")}>Escaneo unico</QuorviPrimaryButton>
      <QuorviSecondaryButton onClick={() => onChoose("multi")}>Escaneo continuo</QuorviSecondaryButton>
      <QuorviSecondaryButton onClick={onClose}>Cancelar</QuorviSecondaryButton>
    </QuorviModal>
  );
}
