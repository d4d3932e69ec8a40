import { Plus } from "lucide-react";
import { useState } from "react";
import { addTask } from "../../../goods/model/madeToOrderChecklist";
import type { MadeToOrderTask } from "../../../goods/model/productRecord";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { TaskList } from "./TaskList";

interface TaskChecklistProps {
  /** The id of the list among others on the page. */
  listId: string;
  title: string;
  note: string;
  /** The text that is shown while there are no tasks. */
  emptyNote: string;
  tasks: readonly MadeToOrderTask[];
  change: (tasks: MadeToOrderTask[]) => void;
}

/** Edits the steps to make a product, in their order. Steps without a text are dropped when the product is saved. */
export function TaskChecklist({ listId, title, note, emptyNote, tasks, change }: TaskChecklistProps) {
  const [isReordering, setIsReordering] = useState(false);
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
      <QuorviSecondaryButton icon={Plus} onClick={() => change(addTask(tasks))}>
        Tarea
      </QuorviSecondaryButton>
      {tasks.length === 0 && <p className="text-muted text-small">{emptyNote}</p>}
      <TaskList
        listId={listId}
        tasks={tasks}
        change={change}
        placeholder="Ej. Cortar tela, revisar medidas..."
        hasArrows={isReordering}
      />
    </section>
  );
}
