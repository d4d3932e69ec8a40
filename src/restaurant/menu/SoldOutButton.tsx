import { useState } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import type { MarkDish } from "./dishMarks";
import type { DishState } from "./dishStates";

interface SoldOutButtonProps {
  dish: DishState;
  markDish: MarkDish;
  isDisabled?: boolean;
}

/** Marks a dish as sold out with one tap, so that nobody can order it. The next tap takes that back. */
export function SoldOutButton({ dish, markDish, isDisabled = false }: SoldOutButtonProps) {
  const [isChanging, setChanging] = useState(false);
  const { productId, name, isMarked } = dish;
  const change = async () => {
    setChanging(true);
    await markDish(productId, !isMarked);
    setChanging(false);
  };
  const label = isMarked ? "Reactivar" : "Agotado/86";
  return (
    <QuorviSecondaryButton
      aria-label={isChanging ? `Actualizando ${name}` : `${label}: ${name}`}
      loading={isChanging}
      disabled={isDisabled}
      onClick={change}
      className="min-w-30"
    >
      {isChanging ? "Actualizando…" : label}
    </QuorviSecondaryButton>
  );
}
