/*
 * Draws the note button from the sale store and leaves the action to toggleOrderNote, which
 * deletes an existing note or opens the dialog for a new one. The service that is allowed at the
 * moment decides whether the button appears and how it is worded.
 */
import { NotebookPen } from "lucide-react";
import { getPosService } from "../../sale/posDerived";
import { usePosSale, usePosShell, usePosStores } from "../../state/PosSaleProvider";
import { ToolButton } from "../ToolButton";
import { summarizeOrderNote, toggleOrderNote } from "./orderNote";

/**
 * Opens the order's note with one tap in a restaurant, where nearly every order has one. A shop has it among the
 * further actions.
 */
export function OrderNoteButton() {
  const stores = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  const serviceMode = usePosSale((state) => state.serviceMode);
  const isEmpty = usePosSale(({ cart }) => !cart.length);
  // The same test that toggleOrderNote makes, so label and action agree: a note made of spaces
  // counts as none.
  const hasNote = usePosSale((state) => summarizeOrderNote(state) !== "");
  const { tableOrderAllowed, counterSaleAllowed } = getPosService(settings, serviceMode);
  // Stands after the hooks, which must run in the same order on each render.
  if (!tableOrderAllowed && !counterSaleAllowed) return null;
  const kind = tableOrderAllowed ? "Nota de cocina" : "Nota del pedido";
  const title = hasNote ? "Editar nota de cocina" : "Añadir nota de cocina";
  return (
    <ToolButton
      icon={NotebookPen}
      title={tableOrderAllowed ? title : undefined}
      disabled={isEmpty}
      onClick={() => toggleOrderNote(stores)}
    >
      <span className={tableOrderAllowed ? "max-xl:sr-only" : "truncate"}>{hasNote ? "Editar nota" : kind}</span>
    </ToolButton>
  );
}
