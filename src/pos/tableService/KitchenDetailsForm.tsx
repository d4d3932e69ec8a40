import { useState } from "react";
import type { CartLine } from "../../sales/records/cartLine";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { FilterChip } from "../../ui/controls/FilterChip";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { ModalActions } from "../../ui/modal/ModalActions";
import { useCartActions } from "../cart/useCartActions";
import { LONGEST_KITCHEN_NOTE, listWishes, readKitchenDetails, toggleWish } from "./kitchenDetails";
import { SeatChips } from "./SeatPicker";

/** Frequent wishes, so that a tap replaces typing. */
const WISHES = [
  "Sin cebolla",
  "Sin sal",
  "Sin picante",
  "Término medio",
  "Bien asado",
  "Sin hielo",
  "Sin azúcar",
  "Para llevar",
];

/** Sets what the kitchen has to know about a dish, and who gets it. */
export function KitchenDetailsForm({ line, onDone }: { line: CartLine; onDone: () => void }) {
  const { changeKitchenDetails, removeLine } = useCartActions();
  const [details, setDetails] = useState(() => readKitchenDetails(line));
  const [isForOne, setIsForOne] = useState(false);
  const { notes, seatLabel } = details;
  const wishes = listWishes(notes);
  const others = line.quantity - 1;
  const save = () => {
    changeKitchenDetails(line, { notes: notes.trim(), seatLabel }, isForOne ? 1 : line.quantity);
    onDone();
  };
  const remove = () => {
    removeLine(line);
    onDone();
  };
  return (
    <CheckedForm onSubmit={save} className="flex flex-col gap-4">
      <div className="flex flex-wrap gap-1.5">
        {WISHES.map((wish) => (
          <FilterChip
            key={wish}
            aria-pressed={wishes.includes(wish)}
            onClick={() => setDetails({ ...details, notes: toggleWish(notes, wish) })}
          >
            {wish}
          </FilterChip>
        ))}
      </div>
      <QuorviTextField
        label="Nota para cocina"
        placeholder="Ej. Papas aparte"
        maxLength={LONGEST_KITCHEN_NOTE}
        value={notes}
        onChange={({ target }) => setDetails({ ...details, notes: target.value })}
      />
      <SeatChips value={seatLabel} onChange={(seat) => setDetails({ ...details, seatLabel: seat })} />
      {others > 0 && (
        <QuorviSwitch
          label="Solo para una unidad"
          description={others === 1 ? "La otra queda como está." : `Las otras ${others} quedan como están.`}
          checked={isForOne}
          onChange={() => setIsForOne(!isForOne)}
        />
      )}
      <ModalActions>
        <QuorviSecondaryButton onClick={remove} className="text-bad">
          Eliminar
        </QuorviSecondaryButton>
        <QuorviPrimaryButton type="submit">Guardar</QuorviPrimaryButton>
      </ModalActions>
    </CheckedForm>
  );
}
