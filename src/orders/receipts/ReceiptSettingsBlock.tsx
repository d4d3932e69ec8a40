import { Printer } from "lucide-react";
import { useState } from "react";
import { ChoiceSetting, FieldGrid, NumberSetting, SettingsBlock } from "../../admin/settings/SettingsFields";
import type { SettingsSectionProps } from "../../admin/settings/settingsSection";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextArea, QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviCheckbox, QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { RECEIPT_PAPER_SIZES } from "./printSettings";
import type { ReceiptValues } from "./receiptSettings";

type ReceiptSettingsProps = Pick<SettingsSectionProps<ReceiptValues>, "values" | "change" | "restaurantMode">;

/** Whether a sale prints its receipt, and in a dialog what the receipt looks like. */
export function ReceiptSettingsBlock({ values, change, restaurantMode }: ReceiptSettingsProps) {
  const [isDialogOpen, setIsDialogOpen] = useState(false);
  const say = (store: string, restaurant: string) => (restaurantMode ? restaurant : store);
  return (
    <SettingsBlock title={say("Recibos", "Comprobantes")}>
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
      <QuorviModal
        isOpen={isDialogOpen}
        onClose={() => setIsDialogOpen(false)}
        title={say("Facturas impresas", "Comprobantes impresos")}
        bodyClassName="flex flex-col gap-4"
      >
        <ReceiptForm values={values} change={change} restaurantMode={restaurantMode} />
        <ModalActions>
          <QuorviPrimaryButton className="col-span-2" onClick={() => setIsDialogOpen(false)}>
            Listo
          </QuorviPrimaryButton>
          <p className="col-span-2 text-muted text-small">
            Usa el boton general Guardar cambios para conservar esta configuracion.
          </p>
        </ModalActions>
      </QuorviModal>
    </SettingsBlock>
  );
}

function ReceiptForm({ values, change, restaurantMode }: ReceiptSettingsProps) {
  const shownParts = [
    { name: "receiptShowLogo", label: "Mostrar logo" },
    {
      name: "receiptShowAddress",
      label: restaurantMode ? "Mostrar dirección del restaurante" : "Mostrar direccion de la tienda",
    },
    { name: "receiptShowCustomer", label: restaurantMode ? "Mostrar comensal o mesa" : "Mostrar cliente" },
    { name: "receiptShowPaymentMethod", label: "Mostrar metodo de pago" },
  ] as const;
  return (
    <div className="flex flex-col gap-4">
      <div className="rounded-control bg-surface-2 p-3 text-small">
        <p className="font-semibold">{restaurantMode ? "Impresora de caja" : "Impresora del dispositivo"}</p>
        <p className="mt-1 text-muted">
          {restaurantMode
            ? "Quorvi usa las impresoras disponibles en este dispositivo para precuentas y comprobantes. Vincula primero la impresora desde la configuración de Android, Windows o el navegador."
            : "Quorvi muestra las impresoras instaladas por Android, Windows o el navegador. Vincula primero la impresora por USB, Bluetooth o Wi-Fi desde la configuracion del dispositivo."}
        </p>
      </div>
      <ChoiceSetting
        label="Tamano del papel"
        value={values.receiptPaperSize}
        options={RECEIPT_PAPER_SIZES}
        onChange={(receiptPaperSize) => change({ receiptPaperSize })}
      />
      <FieldGrid>
        <NumberSetting
          label="Margen en milimetros"
          allowDecimal
          value={values.receiptMarginMm}
          onChange={(receiptMarginMm) => change({ receiptMarginMm })}
        />
        <QuorviTextField
          id="receipt-printer"
          label="Nombre o modelo"
          placeholder="Opcional"
          maxLength={80}
          value={values.receiptPrinterLabel}
          onChange={({ target }) => change({ receiptPrinterLabel: target.value })}
        />
      </FieldGrid>
      <div>
        {shownParts.map(({ name, label }) => (
          <QuorviCheckbox
            key={name}
            label={label}
            checked={values[name]}
            onChange={({ target }) => change({ [name]: target.checked })}
          />
        ))}
      </div>
      <QuorviTextArea
        id="receipt-footer"
        label="Mensaje al final"
        placeholder="Opcional"
        rows={3}
        maxLength={240}
        value={values.receiptFooterText}
        onChange={({ target }) => change({ receiptFooterText: target.value })}
      />
    </div>
  );
}
