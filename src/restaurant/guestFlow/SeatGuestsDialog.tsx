/*
 * Asks at which free table a group will sit and has flow.seat open it for them. Tables with enough
 * places are offered if there are some, and otherwise all free ones, with a hint about pushing
 * tables together. The choice is kept as an id and looked up in the present tables on each render,
 * so saving is possible only while that table is still offered.
 */
import { useState } from "react";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { SavingFormDialog } from "../../ui/modal/SavingFormDialog";
import type { GuestFlowEntry } from "../guest/guestFlow";
import { nameGuests } from "./GuestCard";
import type { GuestFlow } from "./guestFlowActions";

interface SeatGuestsDialogProps {
  guests: GuestFlowEntry;
  flow: GuestFlow;
  onClose: () => void;
}

/** Leads a group to a free table that has room for them. A large one begins at one of those that are pushed together for it. */
export function SeatGuestsDialog({ guests, flow, onClose }: SeatGuestsDialogProps) {
  // For 6 people and tables for 4 and 8 only the second is left. For 10 none is, and the next line
  // offers both.
  const roomy = flow.freeTables.filter(({ capacity }) => capacity >= guests.partySize);
  const offered = roomy.length > 0 ? roomy : flow.freeTables;
  // Preselects the first table with room, in the order of the list and not by size. Without one it
  // starts empty, so a table that is too small is taken only by a deliberate choice.
  const [tableId, setTableId] = useState(roomy[0]?.id ?? "");
  // The table may have been taken meanwhile.
  const table = offered.find(({ id }) => id === tableId);
  const seat = async () => {
    // After a refusal the dialog stays open, and another table can be chosen.
    if (table && (await flow.seat(guests, table.id))) onClose();
  };
  return (
    <SavingFormDialog
      title="Asignar mesa"
      submitLabel="Abrir y asignar"
      canSubmit={table !== undefined}
      mobileFull
      backLayerId="restaurant:guest-flow:seat"
      backLayerLabel="Asignar mesa"
      backLayerPriority={950}
      save={seat}
      onClose={onClose}
    >
      <p>
        Quorvi abrirá la mesa y pasará a <strong>{nameGuests(guests)}</strong> en una sola operación.
      </p>
      <LabelledField label="Mesa disponible">
        <QuorviSelect
          ariaLabel="Mesa disponible"
          modalTitle="Mesa disponible"
          placeholder="Selecciona una mesa"
          value={table?.id ?? ""}
          options={offered.map(({ id, label, capacity }) => ({
            value: id,
            label: `${label} · ${capacity} personas`,
          }))}
          onChange={setTableId}
        />
      </LabelledField>
      {roomy.length === 0 && (
        <div role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          <p>No hay una mesa libre con capacidad suficiente. Actualiza las mesas o espera antes de continuar.</p>
          {offered.length > 0 && <p>Si van a juntar mesas, elige una de ellas.</p>}
        </div>
      )}
    </SavingFormDialog>
  );
}
