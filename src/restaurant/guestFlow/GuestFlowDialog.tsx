import { QuorviModal } from "../../ui/modal/QuorviModal";
import { GuestFlowEntries, type GuestFlowEntriesProps } from "./GuestFlowEntries";

/** Reservations and the waiting list over the page from which the room is run. */
export default function GuestFlowDialog({ onClose, ...entries }: GuestFlowEntriesProps & { onClose: () => void }) {
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Reservas y lista de espera"
      maxWidth="sm:max-w-3xl"
      mobileFull
      allowTouchScroll
      backLayerId="restaurant:guest-flow"
      backLayerLabel="Reservas y lista de espera"
      backLayerPriority={920}
    >
      <GuestFlowEntries {...entries} />
    </QuorviModal>
  );
}
