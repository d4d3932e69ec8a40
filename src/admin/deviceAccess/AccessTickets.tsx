/*
 * Renders the two ways to bring in another device: a short code that leads to a request, and a QR
 * image to scan. Both blocks draw everything from the shared `access` state and keep none of their
 * own. Pressing a create button calls `onCreate`, and its outcome comes back through `access` as a
 * ticket, a loading flag or an error text. A ticket appears only while its code or image isn't
 * empty, so the same block serves before, during and after creation.
 */
import { Copy, KeyRound, QrCode } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import { AccessBlock, AccessError } from "./AccessBlock";
import type { DeviceAccessServices } from "./deviceAccessActions";
import type { DeviceAccess } from "./deviceAccessState";
import { formatDeviceTime } from "./deviceTexts";

interface TicketProps {
  /**
   * Shared by both blocks. Each one reads only its own half, the `code…` or the `qr…` fields, so
   * the two tickets can load or fail independently.
   */
  access: DeviceAccess;
  /**
   * Changes only the wording, never what is created.
   */
  isRestaurant: boolean;
  /**
   * Expected to put its own failure into `access`, since the button handlers here don't catch
   * anything.
   */
  onCreate: () => Promise<void>;
}

/** Shows a code to read out or send. Entering it only requests access. */
export function AccessCodeBlock({
  access,
  isRestaurant,
  onCreate,
  showNotification,
}: TicketProps & Pick<DeviceAccessServices, "showNotification">) {
  // The expiry time is only displayed. A code that has run out stays on the screen until a new one
  // is requested, which empties `accessCode` first.
  const { accessCode, accessCodeExpiresAt, accessCodeMaxUses, codeLoading, codeError } = access;
  // Reached only from the button beside the code, which exists only while there is a code, so an
  // empty text is never copied.
  const copy = async () => {
    try {
      await writeClipboardText(accessCode);
      showNotification("Código temporal copiado.");
    } catch {
      // The code can still be selected by hand, as its output selects as a whole.
      showNotification("No se pudo copiar el código temporal.", "error");
    }
  };
  return (
    <AccessBlock
      title={
        isRestaurant
          ? "Código temporal para sumar un dispositivo al equipo"
          : "Código temporal para iniciar en cuenta creada"
      }
      text="Genera una llave corta de 10 minutos. El código solo solicita acceso; nunca entra directo sin aprobación."
    >
      {accessCode && (
        <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1 rounded-control bg-surface-2 p-3">
          <p className="w-full text-muted text-small">Código para compartir</p>
          <output
            aria-label="Código temporal para compartir"
            className="select-all font-bold font-mono text-amount tracking-widest"
          >
            {accessCode}
          </output>
          <QuorviSecondaryButton onClick={copy} icon={Copy}>
            Copiar
          </QuorviSecondaryButton>
          <p className="w-full text-muted text-small">
            {`Vence: ${formatDeviceTime(accessCodeExpiresAt, "en 10 minutos")} · Usos máximos: ${accessCodeMaxUses}`}
          </p>
        </div>
      )}
      <AccessError text={codeError} />
      <QuorviSecondaryButton onClick={onCreate} loading={codeLoading} icon={KeyRound} className="sm:self-start">
        Generar código temporal
      </QuorviSecondaryButton>
    </AccessBlock>
  );
}

/** Shows a QR code for a device in the same room. Scanning it gives access at once. */
export function NearbyQrBlock({ access, isRestaurant, onCreate }: TicketProps) {
  // `qrImage` goes straight into the image's `src`. It is emptied when a new QR code is requested,
  // so the old one disappears while the new one loads.
  const { qrImage, qrExpiresAt, qrMaxUses, qrLoading, qrError } = access;
  const place = isRestaurant ? "cerca del restaurante" : "cerca de la tienda";
  return (
    <AccessBlock
      title="QR para ingreso cercano"
      text={`Autoriza este dispositivo directamente si lo escaneas ${place}. Vence rápido y solo sirve una vez.`}
    >
      {qrImage && (
        <div className="flex flex-wrap items-center gap-4">
          <img src={qrImage} alt="QR temporal de ingreso" className="size-52 rounded-control border border-line" />
          <div className="min-w-48 flex-1">
            <p className="font-medium">Listo para escanear</p>
            <p className="mt-1 text-muted text-small">
              Abre Quorvi en el otro dispositivo, toca Ingresar por QR y apunta la cámara a este código.
            </p>
            <p className="mt-2 text-muted text-small">
              {`Vence: ${formatDeviceTime(qrExpiresAt, "en pocos minutos")} · Uso máximo: ${qrMaxUses}`}
            </p>
          </div>
        </div>
      )}
      <AccessError text={qrError} />
      <QuorviSecondaryButton onClick={onCreate} loading={qrLoading} icon={QrCode} className="sm:self-start">
        Generar QR
      </QuorviSecondaryButton>
    </AccessBlock>
  );
}
