import { KeyRound } from "lucide-react";
import { lazy, Suspense, useState } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { redeemQrAccess, requestDeviceAccessWithCode } from "../access/deviceAccess";
import { DeviceCodeDialog } from "./DeviceCodeDialog";

const BarcodeScannerModal = lazy(async () => {
  const { BarcodeScannerModal } = await import("../../ui/scanner/BarcodeScannerModal");
  return { default: BarcodeScannerModal };
});

interface StaffAccessProps {
  disabled: boolean;
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
}

/** The way in for a member of the staff: with the store's code, or by the QR on its administrator's screen. */
export function StaffAccess({ disabled, isOpen, onOpenChange }: StaffAccessProps) {
  const { translate } = useQuorviLanguage();
  const [isScanning, setIsScanning] = useState(false);
  const [redemption, setRedemption] = useState({ isRunning: false, error: "" });

  const redeem = async (scannedText: string) => {
    setIsScanning(false);
    setRedemption({ isRunning: true, error: "" });
    try {
      await redeemQrAccess(scannedText);
      onOpenChange(false);
      setRedemption({ isRunning: false, error: "" });
    } catch (error) {
      setRedemption({ isRunning: false, error: error instanceof Error ? error.message : String(error) });
    }
  };
  const open = () => {
    setRedemption({ isRunning: false, error: "" });
    onOpenChange(true);
  };

  return (
    <>
      <QuorviSecondaryButton onClick={open} disabled={disabled} icon={KeyRound}>
        {translate("Iniciar en cuenta creada", "Sign in to an existing store")}
      </QuorviSecondaryButton>
      {isOpen && (
        <DeviceCodeDialog
          onClose={() => onOpenChange(false)}
          requestAccess={requestDeviceAccessWithCode}
          onScan={() => setIsScanning(true)}
          scanError={redemption.error}
          isScanRunning={redemption.isRunning}
        />
      )}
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
