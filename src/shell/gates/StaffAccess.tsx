/*
 * Opens the access dialog for staff and, from within it, the QR scanner. Whether the scanner is
 * open is local state, while the dialog, its busy flag and its scan error are shared, so
 * DeviceCodeDialog can show how redeeming goes. A scanned text closes the scanner, is redeemed,
 * and then either closes the dialog or leaves its error there.
 */
import { KeyRound } from "lucide-react";
import { Suspense, useState } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { closeAccessDialog, openAccessDialog, useAccessDialog } from "../access/accessDialog";
import { redeemQrAccess } from "../access/deviceAccess";
import { DeviceCodeDialog } from "./DeviceCodeDialog";

/**
 * The import stands inside the function, so the scanner's code isn't fetched with this page. The
 * module exports it by name, hence the object with a default.
 */
const BarcodeScannerModal = lazyWindow(async () => {
  const { BarcodeScannerModal } = await import("../../ui/scanner/BarcodeScannerModal");
  return { default: BarcodeScannerModal };
});

/** The way in for a member of the staff: with the store's code, or by the QR on its administrator's screen. */
export function StaffAccess({ label, disabled }: { label: string; disabled?: boolean }) {
  const { translate } = useQuorviLanguage();
  const isOpen = useAccessDialog((dialog) => dialog.isOpen);
  const [isScanning, setIsScanning] = useState(false);

  const redeem = async (scannedText: string) => {
    // The scanner goes first, so the dialog beneath it is in view with its loading button while
    // the text is redeemed.
    setIsScanning(false);
    useAccessDialog.setState({ isScanRunning: true, scanError: "" });
    try {
      await redeemQrAccess(scannedText);
      closeAccessDialog();
    } catch (error) {
      const scanError = error instanceof Error ? error.message : String(error);
      // The dialog stays open and unlocked, so the person can scan again or type the code instead.
      useAccessDialog.setState({ isScanRunning: false, scanError });
    }
  };

  // The scanner has a Suspense of its own, with no fallback. Without it, fetching the scanner
  // could suspend up to GateChain, whose loading screen would take the place of the whole sign-in
  // page. Closing the scanner leaves the access dialog open.
  return (
    <>
      <QuorviSecondaryButton onClick={openAccessDialog} disabled={disabled} icon={KeyRound}>
        {label}
      </QuorviSecondaryButton>
      {isOpen && <DeviceCodeDialog onScan={() => setIsScanning(true)} />}
      {isScanning && (
        <Suspense>
          <BarcodeScannerModal
            scanMode="qr"
            title={translate("Escanea el QR de la tienda", "Scan the store QR code")}
            hint={translate(
              "Apunta la cámara al código. Quorvi detectará el acceso automáticamente.",
              "Point the camera at the code. Quorvi will detect the access request automatically.",
            )}
            manualPlaceholder={translate("Pega el código QR si lo necesitas", "Paste the QR code if needed")}
            manualButtonLabel={translate("Usar código", "Use code")}
            onScan={redeem}
            onClose={() => setIsScanning(false)}
          />
        </Suspense>
      )}
    </>
  );
}
