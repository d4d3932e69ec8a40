/*
 * Edits the options of one choice field as a list that can be reordered. Typing, moving, inserting
 * and removing each build a complete new array from `options` and hand it to `change`; nothing is
 * stored here. Rows are keyed by the option's id and not by its place, so an input keeps its focus
 * when rows around it move.
 */
import { GripVertical, Plus, X } from "lucide-react";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { RowButton } from "../../ui/controls/RowButton";
import { useTouchReorder } from "../../ui/gestures/useTouchReorder";
import { type DraftOption, insertFormOption, moveRow } from "./customerFormDraft";

interface FormOptionListProps {
  options: readonly DraftOption[];
  change: (options: DraftOption[]) => void;
}

/**
 * Does not contain the field's id, so the option lists of all fields share it. `moveRow` therefore
 * has to cope with a target from another list.
 */
const OPTION_LIST = "public-customer-form-options";

/** The options from which buyers can choose. An option can only be moved within its own field. */
export function FormOptionList({ options, change }: FormOptionListProps) {
  const { getItemProps, getHandleProps } = useTouchReorder({
    listId: OPTION_LIST,
    axis: "y",
    onMove: (id, target) => change(moveRow(options, id, target)),
  });
  // Needs an existing row to insert after, because `insertFormOption` adds nothing to an empty
  // list. `updateCustomerFormField` keeps that rule by giving a choice field without options a
  // blank row.
  const insertAfter = (id = "") => change(insertFormOption(options, id));
  return (
    <fieldset className="rounded-control border border-line p-2 sm:col-span-2">
      <legend className="px-1 font-medium text-small">Opciones</legend>
      <ul data-quorvi-reorder-scroll={OPTION_LIST} className="flex flex-col gap-1">
        {options.map(({ id, text }, place) => (
          <li
            key={id}
            {...getItemProps(id)}
            // The place is given explicitly, because the rows of other fields' options must not be counted.
            aria-posinset={place + 1}
            aria-setsize={options.length}
            className="flex items-center bg-surface"
          >
            <RowButton icon={GripVertical} name={`Mover opcion ${place + 1}`} {...getHandleProps(id)} />
            <input
              aria-label={`Opcion ${place + 1}`}
              placeholder="Escribe una opcion y presiona Enter"
              // biome-ignore lint/a11y/noAutofocus: whoever asks for an option goes on to write it
              autoFocus={!text}
              value={text}
              onChange={({ target }) =>
                change(options.map((option) => (option.id === id ? { id, text: target.value } : option)))
              }
              onKeyDown={(event) => {
                // Enter would submit the form.
                if (event.key !== "Enter") return;
                event.preventDefault();
                // Enter on "S" in S, M gives S, blank, M. The blank row is newly mounted without
                // text, so its `autoFocus` moves the cursor there.
                insertAfter(id);
              }}
              className={FIELD_STYLE}
            />
            <RowButton
              icon={X}
              name={`Quitar opcion ${place + 1}`}
              onClick={() => change(options.filter((option) => option.id !== id))}
            />
          </li>
        ))}
      </ul>
      <QuorviSecondaryButton icon={Plus} className="mt-2 w-full" onClick={() => insertAfter(options.at(-1)?.id)}>
        Agregar opcion
      </QuorviSecondaryButton>
    </fieldset>
  );
}
