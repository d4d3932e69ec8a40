/*
 * Asks for the camera when its button is pressed and shows how that went. A yes goes to the owner
 * through `onAllowed`, which stores it and puts the camera in place of this card. A no leaves the
 * card standing with an error below, so the button can be pressed again.
 */
import { Camera } from "lucide-react";
import { useState } from "react";
import { requestNativeCameraPermission } from "../../core/native/permissions";
import { unlockAudioContext } from "../../core/runtime/sounds";
import { QuorviPrimaryButton } from "../controls/QuorviButtons";
import { ScannerError } from "./ScannerError";

/** Explains the permission before the device asks for it: one that was refused is hard to get back. */
export function CameraPermissionCard({ onAllowed }: { onAllowed: () => void }) {
  const [isRefused, setIsRefused] = useState(false);
  const ask = async () => {
    // Stands before the wait, while the click still counts as the person's gesture: browsers tie
    // the start of sound to one.
    unlockAudioContext();
    // A request that fails counts as a refusal.
    const isAllowed = await requestNativeCameraPermission().catch(() => false);
    setIsRefused(!isAllowed);
    if (isAllowed) onAllowed();
  };
  return (
    <>
      <section className="my-auto flex flex-col items-center gap-3 rounded-card border border-line p-6 text-center">
        <Camera size={32} aria-hidden />
        <h2 className="font-semibold text-title">Permiso de camara</h2>
        <p className="text-muted">Para escanear códigos, la app necesita activar la camara del dispositivo.</p>
        <QuorviPrimaryButton onClick={ask}>Permitir y escanear</QuorviPrimaryButton>
      </section>
      {isRefused && (
        <ScannerError>La camara no fue autorizada. Activa el permiso desde ajustes para escanear.</ScannerError>
      )}
    </>
  );
}
