import { Plus } from "lucide-react";
import { useState } from "react";
import { toFields } from "../../../core/rules/cloudValues";
import { addTask, normalizeMadeToOrderChecklist } from "../../../goods/model/madeToOrderChecklist";
import { TaskList } from "../../../inventory/editor/form/TaskList";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { OrderHeading } from "./OrderHeading";
import type { ChangeDialogProps } from "./StatusDialog";

/** What is to be done for an order: its own tasks and those of its products. */
export function ChecklistDialog({ order, changes, onClose }: ChangeDialogProps) {
  const [opened] = useState(order);
  const [tasks, setTasks] = useState(() => {
    const stored = normalizeMadeToOrderChecklist(toFields(order.customOrder).checklist);
    return stored.length > 0 ? stored : addTask([]);
  });
  const save = async () => {
    if (await changes.saveChecklist(opened, tasks)) onClose();
  };
  return (
    <FormDialog title="Checklist del encargo" backLayerId="custom-orders:checklist" onSubmit={save} onClose={onClose}>
      <OrderHeading order={order} showNotification={changes.showNotification} />
      <TaskList
        listId="custom-orders-edit-checklist"
        tasks={tasks}
        change={setTasks}
        placeholder="Tarea"
        focusesFirst
      />
      <QuorviSecondaryButton icon={Plus} onClick={() => setTasks(addTask(tasks))}>
        Tarea
      </QuorviSecondaryButton>
    </FormDialog>
  );
}
