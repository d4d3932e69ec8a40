import { useState } from "react";
import { type StorageProblem, useStorageHealth } from "../../local-first/storageHealth";

/** What is at stake, and what somebody at the counter can do about it. */
const ADVICE: Record<StorageProblem, string> = {
  "memory-only":
    "Este navegador no guarda datos: sin internet, lo que registres se pierde al cerrar Quorvi. Ábrelo en una ventana normal, no privada.",
  blocked:
    "Quorvi está abierto en otra pestaña con una versión anterior. Ciérrala para que este dispositivo siga guardando.",
  unavailable:
    "Este dispositivo no está guardando datos. Mantén la conexión a internet, cierra las otras pestañas de Quorvi y recarga esta.",
  full: "El dispositivo no tiene espacio y no guardó el último cambio. Borra fotos, videos o aplicaciones que no uses.",
  "damaged-record":
    "Un dato guardado en este dispositivo se dañó. Conéctate a internet para traerlo de nuevo y revisa tus últimos registros.",
};

/** One line above every screen, for as long as the device may lose what is entered. */
export function StorageNotice() {
  const problem = useStorageHealth((health) => health.problem);
  return problem && <Notice key={problem} text={ADVICE[problem]} />;
}

/** Who has read it can hide it until the next problem. */
function Notice({ text }: { text: string }) {
  const [isHidden, setIsHidden] = useState(false);
  if (isHidden) return null;
  return (
    <div
      role="status"
      className="flex items-center justify-center gap-3 bg-warn-ground px-4 py-1 text-small text-warn sm:text-center"
    >
      {text}
      <button
        type="button"
        onClick={() => setIsHidden(true)}
        className="-my-1 min-h-11 shrink-0 px-2 font-semibold underline underline-offset-2 sm:min-h-9"
      >
        Ocultar
      </button>
    </div>
  );
}
