import { plusCodeHelpUrl } from "../../core/settings/deploymentSettings";
import { QuorviModal } from "../../ui/modal/QuorviModal";

/** How somebody finds the code of a place. */
export function PlusCodeHelp({ onClose }: { onClose: () => void }) {
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Plus Code de Google Maps"
      maxWidth="sm:max-w-md"
      zIndex="z-820"
      bodyClassName="flex flex-col gap-3"
    >
      <p>
        El Plus Code marca el centro de la zona especial. Quorvi aplica el radio configurado alrededor de ese punto para
        cobrar el recargo o bloquear entregas.
      </p>
      <ol className="list-decimal space-y-1 pl-5">
        <li>Abre Google Maps y busca el lugar.</li>
        <li>Mantén presionado el punto exacto para colocar un marcador.</li>
        <li>Abre la ficha inferior y toca el Plus Code para copiarlo.</li>
        <li>Vuelve a Quorvi y pégalo en este campo.</li>
      </ol>
      <p>
        Puedes usar un código completo como <strong>67P4C2X2+X2</strong> o uno corto. Para un código corto, la ubicación
        del restaurante debe estar configurada.
      </p>
      <a
        href={plusCodeHelpUrl}
        target="_blank"
        rel="noopener noreferrer"
        className="inline-flex min-h-11 items-center self-start font-semibold underline underline-offset-4"
      >
        Ver ayuda oficial de Google Maps
      </a>
    </QuorviModal>
  );
}
