import { Search } from "lucide-react";
import { useState } from "react";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { FoldedSection } from "../../ui/FoldedSection";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { OperationActions } from "./operationsState";

interface ClosedOrderFormProps {
  onFind: OperationActions["onFindClosedOrder"];
  onFound: (order: RestaurantOrder) => void;
}

/** The way back to a check that was settled wrongly. */
export function ClosedOrderForm({ onFind, onFound }: ClosedOrderFormProps) {
  const [orderNumber, setOrderNumber] = useState("");
  const [isSearching, setIsSearching] = useState(false);
  const find = async () => {
    setIsSearching(true);
    const order = await onFind(orderNumber);
    setIsSearching(false);
    if (!order) return;
    setOrderNumber("");
    onFound(order);
  };
  return (
    <FoldedSection title="Pedidos cerrados" text="Revisa o reversa el cobro de un pedido que ya salió del tablero">
      <CheckedForm
        // The board is open all day, and a new version of the application needn't wait for an order's number.
        data-quorvi-update-block={undefined}
        onSubmit={find}
        className="flex flex-wrap items-end gap-2"
      >
        <QuorviTextField
          label="Número del pedido"
          placeholder="Ej. 42 o R-261225-42"
          required
          maxLength={30}
          enterKeyHint="search"
          className="min-w-48 grow"
          value={orderNumber}
          onChange={({ target }) => setOrderNumber(target.value)}
        />
        <QuorviSecondaryButton type="submit" icon={Search} loading={isSearching}>
          Buscar
        </QuorviSecondaryButton>
      </CheckedForm>
    </FoldedSection>
  );
}
