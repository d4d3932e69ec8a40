import { ArrowDown, ArrowUp, GripVertical, Plus, X } from "lucide-react";
import { type ComponentProps, useRef, useState } from "react";
import { drawRandomCharacters } from "../../../core/rules/codes";
import { normalizeMadeToOrderChecklist } from "../../../orders/customOrders/madeToOrderChecklist";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { moveToTarget } from "../../../ui/gestures/moveToTarget";
import { useTouchReorder } from "../../../ui/gestures/useTouchReorder";
import type { MadeToOrderTask } from "../../model/productRecord";

interface TaskChecklistProps {
  /** Names the list among others on the page. */
  listId: string;
  title: string;
  note: string;
  /** In place of the tasks while there is none. */
  emptyNote: string;
  tasks: readonly MadeToOrderTask[];
  change: (tasks: MadeToOrderTask[]) => void;
}

/** The steps to make something, in their order. Those without a text are dropped when they are saved. */
export function TaskChecklist({ listId, title, note, emptyNote, tasks: typed, change }: TaskChecklistProps) {
  const list = useRef<HTMLUListElement>(null);
  const [isReordering, setIsReordering] = useState(false);
  const tasks = normalizeMadeToOrderChecklist(typed, { keepEmpty: true });
  const ids = tasks.map(({ id }) => id);
  const keep = (keptIds: string[]) => {
    const kept = keptIds.flatMap((id) => tasks.find((task) => task.id === id) ?? []);
    change(kept.map((task, order) => ({ ...task, order })));
  };
  const moveTo = (id: string, target = "") => keep(moveToTarget(ids, id, target));
  const { getItemProps, getHandleProps } = useTouchReorder({ listId, axis: "y", onMove: moveTo });
  const add = () => {
    const id = `task-${Date.now()}-${drawRandomCharacters(6)}`;
    const createdAt = new Date().toISOString();
    change([...tasks, { id, text: "", done: false, createdAt, completedAt: null, order: tasks.length }]);
    requestAnimationFrame(() => list.current?.querySelector<HTMLInputElement>("li:last-child input")?.focus());
  };
  return (
    <section aria-label={title} className="flex flex-col gap-3">
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <p className="font-medium">{title}</p>
          <p className="text-muted text-small">{note}</p>
        </div>
        {tasks.length > 1 && (
          <QuorviSecondaryButton onClick={() => setIsReordering(!isReordering)} className="shrink-0">
            {isReordering ? "Listo" : "Reordenar"}
          </QuorviSecondaryButton>
        )}
      </div>
      <QuorviSecondaryButton icon={Plus} onClick={add}>
        Tarea
      </QuorviSecondaryButton>
      {tasks.length === 0 && <p className="text-muted text-small">{emptyNote}</p>}
      <ul ref={list} data-quorvi-reorder-scroll={listId} className="flex flex-col gap-2">
        {tasks.map((task, place) => (
          <li key={task.id} {...getItemProps(task.id)} className="flex items-center bg-surface">
            <TaskButton label="Arrastrar tarea" place={place} icon={GripVertical} {...getHandleProps(task.id)} />
            <input
              aria-label={`Tarea ${place + 1}`}
              placeholder="Ej. Cortar tela, revisar medidas..."
              // As it is typed: without its last blank, no second word could follow the first.
              value={typed.find(({ id }) => id === task.id)?.text ?? task.text}
              onChange={({ target }) =>
                change(tasks.map((each) => (each === task ? { ...each, text: target.value } : each)))
              }
              onKeyDown={(event) => {
                // Here it would save the product.
                if (event.key !== "Enter") return;
                event.preventDefault();
                add();
              }}
              className={FIELD_STYLE}
            />
            {isReordering && (
              <>
                <TaskButton
                  label="Subir tarea"
                  place={place}
                  icon={ArrowUp}
                  disabled={place === 0}
                  onClick={() => moveTo(task.id, ids[place - 1])}
                />
                <TaskButton
                  label="Bajar tarea"
                  place={place}
                  icon={ArrowDown}
                  disabled={place === tasks.length - 1}
                  onClick={() => moveTo(task.id, ids[place + 1])}
                />
              </>
            )}
            <TaskButton
              label="Quitar tarea"
              place={place}
              icon={X}
              onClick={() => keep(ids.filter((id) => id !== task.id))}
            />
          </li>
        ))}
      </ul>
    </section>
  );
}

interface TaskButtonProps extends ComponentProps<"button"> {
  label: string;
  place: number;
  icon: typeof X;
}

function TaskButton({ label, place, icon: Icon, ...button }: TaskButtonProps) {
  return (
    <button
      {...button}
      type="button"
      title={label}
      aria-label={`${label} ${place + 1}`}
      className="grid h-11 w-9 shrink-0 place-items-center text-muted enabled:hover:text-ink disabled:opacity-40"
    >
      <Icon size={18} aria-hidden />
    </button>
  );
}
