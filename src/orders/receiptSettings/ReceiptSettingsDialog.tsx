/*
 * Edits the details of printed receipts in a modal: paper, margin, printer name, visible parts and
 * closing message. ReceiptSettingsDialog supplies the frame and the button that closes it, while
 * ReceiptForm holds the fields. Neither keeps a draft: each edit goes straight to the parent
 * through change, as an object with just the field that was touched, and comes back in values.
 * Closing therefore neither saves nor undoes anything.
 */
import { RECEIPT_PAPER_SIZES } from "../../sales/receipts/paper/printSettings";
import { ChoiceSetting, FieldGrid, NumberSetting } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextArea, QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { ReceiptValues } from "./receiptSettings";

/**
 * The settings block takes these same props and passes them on whole, so a prop added here has to
 * be supplied by whoever renders the block.
 */
export type ReceiptSettingsProps = Pick<SettingsSectionProps<ReceiptValues>, "values" | "change" | "restaurantMode">;

/** Sets the paper of receipts and what is printed on them. It changes the form, which is saved as a whole. */
export function ReceiptSettingsDialog({ onClose, ...form }: ReceiptSettingsProps & { onClose: () => void }) {
  // The modal is told that it is open for as long as it exists, so onClose has to make the parent
  // stop rendering it. Taking onClose out of the props first leaves in form just what ReceiptForm
  // needs.
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={form.restaurantMode ? "Comprobantes impresos" : "Facturas impresas"}
      bodyClassName="flex flex-col gap-4"
    >
      <ReceiptForm {...form} />
      <ModalActions>
        <QuorviPrimaryButton className="col-span-2" onClick={onClose}>
          Listo
        </QuorviPrimaryButton>
        <p className="col-span-2 text-muted text-small">
          Usa el boton general Guardar cambios para conservar esta configuracion.
        </p>
      </ModalActions>
    </QuorviModal>
  );
}

/**
 * Each field is controlled: it shows what values holds, so an edit that the parent doesn't apply
 * won't stay on screen. The restaurant mode changes wording alone; the same fields are edited in
 * both modes.
 */
function ReceiptForm({ values, change, restaurantMode }: ReceiptSettingsProps) {
  // Each name is both the React key and the field that its checkbox reads and writes. With "as
  // const" the names stay literal types, so values[name] is checked against the receipt's fields,
  // and a misspelled name fails to compile instead of giving an empty checkbox. A further part
  // needs an entry here and a boolean field of that name.
  const shownParts = [
    { name: "receiptShowLogo", label: "Mostrar logo" },
    {
      name: "receiptShowAddress",
      label: restaurantMode ? "Mostrar dirección del restaurante" : "Mostrar direccion de la tienda",
    },
    { name: "receiptShowCustomer", label: restaurantMode ? "Mostrar comensal o mesa" : "Mostrar cliente" },
    { name: "receiptShowPaymentMethod", label: "Mostrar metodo de pago" },
  ] as const;
  // The checkboxes build their change from a computed key: unticking the logo sends {
  // receiptShowLogo: false } and leaves the other parts alone. The printer's name is a free text
  // of up to 80 characters, not a choice among installed printers, and the closing message may
  // have up to 240.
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
