import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../../core/rules/text";
import { normalizeMadeToOrderChecklist } from "../../../goods/model/madeToOrderChecklist";
import type { MadeToOrderTask } from "../../../goods/model/productRecord";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";

interface CustomOrderTasksProps {
  customOrder: Fields;
  toggle: (task: MadeToOrderTask) => unknown;
}

/** What is to be made, each with its own steps, and under it what somebody has added to the whole order. */
export function CustomOrderTasks({ customOrder, toggle }: CustomOrderTasksProps) {
  const products = asArray(customOrder.products).map((stored, place) => {
    const { id, name, variantName, quantity, checklist } = toFields(stored);
    return {
      key: `${toText(id)}:${place}`,
      name: `${Number(quantity) || 0}x ${firstText(name)}`,
      variantName: firstText(variantName),
      tasks: normalizeMadeToOrderChecklist(checklist),
    };
  });
  // The order lists the products' tasks too.
  const shownIds = new Set(products.flatMap(({ tasks }) => tasks.map(({ id }) => id)));
  const ownTasks = customOrder.checklistEnabled ? normalizeMadeToOrderChecklist(customOrder.checklist) : [];
  return (
    <>
      {products.map(({ key, name, variantName, tasks }) => (
        <section key={key}>
          <h3 className="wrap-anywhere font-medium tabular-nums">{name}</h3>
          {variantName && <p className="text-muted text-small">{variantName}</p>}
          <Tasks tasks={tasks} toggle={toggle} />
        </section>
      ))}
      <Tasks tasks={ownTasks.filter(({ id }) => !shownIds.has(id))} toggle={toggle} />
    </>
  );
}

interface TasksProps extends Pick<CustomOrderTasksProps, "toggle"> {
  tasks: readonly MadeToOrderTask[];
}

function Tasks({ tasks, toggle }: TasksProps) {
  if (tasks.length === 0) return null;
  return (
    <ul>
      {tasks.map((task) => (
        <li key={task.id}>
          <QuorviCheckbox
            checked={task.done}
            onChange={() => toggle(task)}
            // A tap beside the text belongs to the card.
            className="w-fit"
            label={
              <span className={`wrap-anywhere font-normal ${task.done ? "text-muted line-through" : ""}`}>
                {task.text}
              </span>
            }
          />
        </li>
      ))}
    </ul>
  );
}
