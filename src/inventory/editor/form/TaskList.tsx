import { ArrowDown, ArrowUp, GripVertical, X } from "lucide-react";
import { type ComponentProps, useRef } from "react";
import { addTask, normalizeMadeToOrderChecklist } from "../../../goods/model/madeToOrderChecklist";
import type { MadeToOrderTask } from "../../../goods/model/productRecord";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { moveToTarget } from "../../../ui/gestures/moveToTarget";
import { useTouchReorder } from "../../../ui/gestures/useTouchReorder";

interface TaskListProps {
  /** The id of the list among others on the page. */
  listId: string;
  tasks: readonly MadeToOrderTask[];
  change: (tasks: MadeToOrderTask[]) => void;
  placeholder: string;
  /** True to show buttons with arrows, as another way to sort besides dragging. */
  hasArrows?: boolean;
  /** True if people open the list to write at once. */
  focusesFirst?: boolean;
}

/** Lets somebody write the steps to make something, and put them in order. A new step gets the cursor. */
export function TaskList({ listId, tasks: typed, change, placeholder, hasArrows, focusesFirst }: TaskListProps) {
  const list = useRef<HTMLUListElement>(null);
  const tasks = normalizeMadeToOrderChecklist(typed, { keepEmpty: true });
  const ids = tasks.map(({ id }) => id);
  const keep = (keptIds: string[]) => {
    const kept = keptIds.flatMap((id) => tasks.find((task) => task.id === id) ?? []);
    change(kept.map((task, order) => ({ ...task, order })));
  };
  const moveTo = (id: string, target = "") => keep(moveToTarget(ids, id, target));
  const { getItemProps, getHandleProps } = useTouchReorder({
    listId,
    axis: "y",
    disabled: tasks.length < 2,
    onMove: moveTo,
    onDragEnd({ id, wasActive }) {
      const item = `[data-quorvi-reorder-item="${CSS.escape(id)}"]`;
      if (wasActive) list.current?.querySelector<HTMLElement>(`${item} textarea`)?.focus();
    },
  });
  return (
    <ul ref={list} data-quorvi-reorder-scroll={listId} className="flex flex-col gap-2">
      {tasks.map((task, place) => (
        <li key={task.id} {...getItemProps(task.id)} className="flex items-center bg-surface">
          <TaskButton label="Arrastrar tarea" place={place} icon={GripVertical} {...getHandleProps(task.id)} />
          <textarea
            aria-label={`Tarea ${place + 1}`}
            rows={1}
            placeholder={placeholder}
            // biome-ignore lint/a11y/noAutofocus: whoever asks for a task goes on to write it
            autoFocus={!task.text || (focusesFirst && place === 0)}
            // The text stays as it was typed. If its last space were removed, no second word could follow the first.
            value={typed.find(({ id }) => id === task.id)?.text ?? task.text}
            onChange={({ target }) =>
              change(tasks.map((each) => (each === task ? { ...each, text: toOneLine(target.value) } : each)))
            }
            onKeyDown={(event) => {
              // Here, Enter would save the form to which the list belongs.
              if (event.key !== "Enter") return;
              event.preventDefault();
              change(addTask(tasks));
            }}
            // The field is as high as its text. In an order each task begins with the product's name, and a phone would
            // show nothing else.
            className={`field-sizing-content resize-none py-2 ${FIELD_STYLE}`}
          />
          {hasArrows && (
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
  );
}

/** Pasted text may have several lines. */
const toOneLine = (text: string) => text.replace(/\s*[\r\n]+\s*/g, " ");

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
