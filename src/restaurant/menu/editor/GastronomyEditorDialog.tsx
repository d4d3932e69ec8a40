import type { GastronomyProfile } from "../../../goods/menu/gastronomyProfile";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { RestaurantTaskProps } from "../../settings/hub/restaurantHub";

export interface GastronomyEditorProps extends RestaurantTaskProps {
  /** Of the dish that was chosen. */
  profile: GastronomyProfile;
  /** With what the cloud has kept. */
  onSaved: (profile: GastronomyProfile) => void;
  onClose: () => void;
}

export default function GastronomyEditorDialog({ onClose }: GastronomyEditorProps) {
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Configuración gastronómica"
      maxWidth="sm:max-w-3xl"
      mobileFull
      backLayerId="restaurant:gastronomy:editor"
      backLayerLabel="Configuración gastronómica"
      backLayerPriority={940}
    >
      {null}
    </QuorviModal>
  );
}
