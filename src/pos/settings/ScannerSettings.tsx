/*
 * Lets the store choose what the scanner looks for. The choice goes into values through change,
 * and picking both kinds of code also brings up a notice that scanning may be slower.
 */
import { ChoiceSetting, SettingsBlock } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import type { CartBlockProps } from "./cartBlock";
import type { ScannerMode } from "./cartSettings";

/**
 * The notice needs showNotification, which the common block props leave out, so it is picked from
 * the section's props.
 */
type ScannerSettingsProps = CartBlockProps & Pick<SettingsSectionProps<object>, "showNotification">;

/**
 * A value that isn't a ScannerMode would be refused by the compiler where choose takes it.
 */
const SCANNER_OPTIONS = [
  { value: "qr", label: "QR" },
  { value: "barcode", label: "Barcode" },
  { value: "both", label: "Ambos" },
] as const;

export function ScannerSettings({ values, change, showNotification }: ScannerSettingsProps) {
  const choose = (scannerMode: ScannerMode) => {
    change({ scannerMode });
    // The new mode has already been passed on by now, so this return skips the notice and not the
    // choice.
    if (scannerMode !== "both") return;
    showNotification(
      "Quorvi intentara detectar QR y codigos de barras al mismo tiempo. Esto puede ser un poco mas lento en camaras o celulares antiguos.",
    );
  };
  return (
    <SettingsBlock title="Scanner">
      <ChoiceSetting label="Modo del scanner" value={values.scannerMode} options={SCANNER_OPTIONS} onChange={choose} />
    </SettingsBlock>
  );
}
