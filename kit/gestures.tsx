/*
 * Tries out touch gestures on two lists: rows that are reordered by a handle, and filters that can
 * be both reordered and swiped. The hooks track the gestures and hand out props for the elements;
 * the components keep the resulting order or choice in their state. Each list has its own id,
 * which its hooks and its scrolling element share.
 */
import { GripVertical } from "lucide-react";
import { useState } from "react";
import { FilterChip } from "../src/ui/controls/FilterChip";
import { moveToTarget } from "../src/ui/gestures/moveToTarget";
import { useFilterSwipeNavigation } from "../src/ui/gestures/useFilterSwipeNavigation";
import { useReorderableFilterBar } from "../src/ui/gestures/useReorderableFilterBar";
import { useTouchReorder } from "../src/ui/gestures/useTouchReorder";
import { Section } from "./Section";

/**
 * Each text serves as key, as drag id and as label, so no two tasks may be equal.
 */
const TASKS = ["Comprar cinta", "Cortar tela", "Coser", "Planchar", "Empacar", "Avisar al cliente", "Entregar"];

export function ReorderableRows() {
  // The hook and the data attribute of the scrolling list have to carry the same id.
  const listId = "kit-tasks";
  const [tasks, setTasks] = useState(TASKS);
  const [moveCount, setMoveCount] = useState(0);
  const { draggingId, getItemProps, getHandleProps } = useTouchReorder({
    listId,
    axis: "y",
    deferMoveUntilRelease: true,
    onMove(draggedId, targetId) {
      // Works on the latest order instead of the rendered one, so moves that follow each other
      // quickly add up.
      setTasks((current) => moveToTarget(current, draggedId, targetId));
      // Counts the calls of onMove, whether or not the order changed.
      setMoveCount((count) => count + 1);
    },
  });
  return (
    <Section title="Ordenar una lista">
      <ul aria-label="Tareas" data-quorvi-reorder-scroll={listId} className="-mx-1 max-h-64 overflow-y-auto px-1">
        {tasks.map((task) => (
          <li
            key={task}
            {...getItemProps(task)}
            className="flex items-center border-line border-b bg-surface last:border-0"
          >
            <button
              type="button"
              aria-label={`Mover ${task}`}
              {...getHandleProps(task)}
              className="grid size-11 place-items-center text-muted"
            >
              <GripVertical size={18} aria-hidden />
            </button>
            {task}
          </li>
        ))}
      </ul>
      <output aria-label="Movimientos" className="text-muted text-small">
        {draggingId ? `Moviendo: ${draggingId}` : moveCount}
      </output>
    </Section>
  );
}

const STATES = ["Nuevos", "Por pagar", "En preparación", "Listos", "Enviados", "Entregados"].map((id) => ({ id }));
const BUYERS = ["Ana", "Beatriz", "Camilo"];

export function SwipeableFilters() {
  const listId = "kit-filters";
  const [state, setState] = useState("");
  const [openOrder, setOpenOrder] = useState("");
  // The swipe hook below gets this hook's orderedItems instead of STATES, so a swipe follows the
  // order on the screen.
  const { orderedItems, getItemProps, isReorderMode } = useReorderableFilterBar({
    items: STATES,
    listId,
    storageKey: "quorvi-filter-order:kit",
  });
  // Swiping is off while filters are being reordered, so one drag can't do both. The ref is taken
  // out because it belongs to the list of orders, while the other props go to the element around
  // the toolbar and that list.
  const { transitionTargetRef, ...swipeProps } = useFilterSwipeNavigation({
    items: orderedItems,
    activeId: state,
    listId,
    disabled: isReorderMode,
    onSelect: setState,
  });
  // A tap on a filter is also ignored in reorder mode. The item props are spread after onClick, so
  // a handler of the same name among them would replace it. The buyers stay the same under each
  // filter; only the state beside their names changes.
  return (
    <Section title="Filtros que se deslizan">
      <div {...swipeProps} className="-mx-1 flex min-w-0 flex-col gap-2 overflow-x-clip px-1">
        <div
          role="toolbar"
          aria-label="Estado"
          data-quorvi-reorder-scroll={listId}
          data-quorvi-filter-reorder-mode={isReorderMode}
          className="-mx-1 flex gap-2 overflow-x-auto px-1 py-2"
        >
          {orderedItems.map(({ id }) => (
            <FilterChip
              key={id}
              aria-pressed={id === state}
              onClick={() => !isReorderMode && setState(id)}
              {...getItemProps(id)}
              data-quorvi-filter-option={id}
            >
              {id}
            </FilterChip>
          ))}
        </div>
        <ul ref={transitionTargetRef} aria-label="Pedidos" data-quorvi-filter-transition-content="kit">
          {BUYERS.map((buyer) => (
            <li key={buyer} className="border-line border-b last:border-0">
              <button type="button" onClick={() => setOpenOrder(buyer)} className="min-h-11 w-full text-left">
                {buyer} <span className="text-muted text-small">{state || "Todos"}</span>
              </button>
            </li>
          ))}
        </ul>
      </div>
      <output aria-label="Pedido abierto" className="text-muted text-small">
        {openOrder}
      </output>
    </Section>
  );
}
