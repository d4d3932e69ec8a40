/*
 * Lets somebody choose the status of the import being edited, reading it from the panel's draft
 * and writing the choice back there.
 */
import { useStore } from "zustand";
import { ImportsDropdownSelect } from "../../ImportsDropdownSelect";
import { importStatusOptions } from "../../importRecord";
import { changeImport } from "../importDraft";
import type { ImportPanel } from "../importPanel";

export function StatusSelect({ panel, label }: { panel: ImportPanel; label: string }) {
  // Selecting just the status avoids a render here for other changes in the store.
  const status = useStore(panel.store, ({ draft }) => draft.status);
  return (
    <ImportsDropdownSelect
      label={label}
      value={status}
      options={importStatusOptions}
      onChange={(chosen) => changeImport(panel, { status: chosen })}
    />
  );
}
