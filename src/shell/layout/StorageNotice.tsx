import { type StorageProblem, useStorageHealth } from "../../local-first/storageHealth";
import { useBetweenPresses } from "../../ui/gestures/useBetweenPresses";
import { HidableStrip, Strip, StripButton } from "./Strip";

/** What may be lost, and what somebody at the counter can do. Short texts: a phone has three lines for them. */
const ADVICE: Record<StorageProblem, string> = {
  "memory-only": "Este navegador no guarda datos. Usa una ventana normal, no privada, para no perder ventas.",
  blocked: "Quorvi está abierto en otra pestaña más antigua. Ciérrala para seguir guardando aquí.",
  unavailable: "Este dispositivo no está guardando datos. Cierra las otras pestañas de Quorvi y recarga esta.",
  lost: "El navegador cerró los datos de Quorvi. Recarga para seguir guardando.",
  refused: "Este navegador bloquea el almacenamiento: permite las cookies de este sitio en su configuración.",
  full: "Sin espacio: el último cambio no quedó en este dispositivo. Borra fotos o aplicaciones.",
  "damaged-record": "Se dañó un dato guardado en este dispositivo. Conéctate y revisa tus últimos registros.",
};

/** One line above every screen, for as long as the device may lose what is entered. */
export function StorageNotice() {
  const problem = useBetweenPresses(useStorageHealth((health) => health.problem));
  if (problem !== "lost") return problem && <HidableStrip key={problem} text={ADVICE[problem]} />;
  return (
    <Strip tone="warn">
      {ADVICE[problem]}
      {/* An installed application has no button of the browser's for this. */}
      <StripButton onClick={() => window.location.reload()}>Recargar</StripButton>
    </Strip>
  );
}
