import { PanelButton } from "../controls/PanelButton";
import { formatPointMoment } from "./RestorePointCard";
import type { PremiumRestorePoint } from "./restorePoints";

interface LostDesignOfferProps {
  lost?: PremiumRestorePoint;
  onRefuse: () => void;
  onDecided: () => void;
  onRestore: (pointId: string) => void;
}

/**
 * Offers to restore the design after a crash, or when the settings were never saved, so that the owner can continue
 * where they were.
 */
export function LostDesignOffer({ lost, onRefuse, onDecided, onRestore }: LostDesignOfferProps) {
  if (!lost) return null;
  const restore = () => {
    onRestore(lost.id);
    onDecided();
  };
  return (
    <div
      role="status"
      className="flex flex-wrap items-center gap-x-3 gap-y-2 border-line border-b bg-warn-ground px-4 py-2 text-small"
    >
      <p className="min-w-0 flex-1">
        {`En este dispositivo hay un diseño que no llegó a guardarse en la tienda: «${lost.label}» (${formatPointMoment(lost.createdAt)})`}
      </p>
      <PanelButton onClick={restore}>Seguir con ese diseño</PanelButton>
      <PanelButton onClick={onRefuse}>Ahora no</PanelButton>
    </div>
  );
}
