/*
 * Offers the receipt settings of a store or a restaurant, with two switches for printing after a
 * sale and a button for the rest. The values belong to the parent: each switch reads them from the
 * props and reports through change, and the dialog gets the same props. The only state held here
 * is whether that dialog is open.
 */
import { Printer } from "lucide-react";
import { useState } from "react";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { ReceiptSettingsDialog, type ReceiptSettingsProps } from "./ReceiptSettingsDialog";

/** Opens the receipt's settings in a dialog, and sets whether a sale prints it at once or asks first: never both. */
export function ReceiptSettingsBlock(props: ReceiptSettingsProps) {
  const { values, change, restaurantMode } = props;
  // The dialog is mounted only while this is true, so closing it removes it from the tree; the
  // edits survive because they live in the parent's values.
  const [isDialogOpen, setIsDialogOpen] = useState(false);
  // The store's wording comes first, the restaurant's second. Swapped arguments would still
  // compile.
  const say = (store: string, restaurant: string) => (restaurantMode ? restaurant : store);
  // Turning one switch on sends both fields in a single change, so there is no moment with the two
  // on. Turning it off sends only its own field, because spreading false adds nothing; both can
  // therefore be off, and then a sale neither prints nor asks.
  return (
    <SettingsBlock title={say("Recibos", "Comprobantes")}>
      <div className="flex flex-col gap-1.5">
        <QuorviSecondaryButton icon={Printer} onClick={() => setIsDialogOpen(true)} className="self-start">
          {say("Configurar facturas impresas", "Configurar comprobantes impresos")}
        </QuorviSecondaryButton>
        <p className="text-muted text-small">
          {say(
            "Ajusta el ancho del papel y la informacion del comprobante.",
            "Ajusta el papel y la información de precuentas y comprobantes de pago.",
          )}
        </p>
      </div>
      <QuorviSwitch
        label={say("Imprimir recibos siempre automáticamente", "Imprimir comprobante automáticamente al cobrar")}
        description={say(
          "Abre la impresión al terminar correctamente cada orden.",
          "Abre la impresión cuando una cuenta se cobra correctamente.",
        )}
        checked={values.receiptAutoPrintEnabled}
        onChange={({ target }) =>
          change({
            receiptAutoPrintEnabled: target.checked,
            ...(target.checked && { receiptAskBeforePrintEnabled: false }),
          })
        }
      />
      <QuorviSwitch
        label={say("Preguntar en cada orden si desea imprimir recibo", "Preguntar si se imprime el comprobante")}
        description={say(
          "Muestra una confirmación después de guardar la orden.",
          "Pregunta después de cobrar cada cuenta.",
        )}
        checked={values.receiptAskBeforePrintEnabled}
        onChange={({ target }) =>
          change({
            receiptAskBeforePrintEnabled: target.checked,
            ...(target.checked && { receiptAutoPrintEnabled: false }),
          })
        }
      />
      {isDialogOpen && <ReceiptSettingsDialog {...props} onClose={() => setIsDialogOpen(false)} />}
    </SettingsBlock>
  );
}
