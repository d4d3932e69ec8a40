/*
 * Brings together what an owner can do with earlier designs: create a named restore point, clear
 * those on the device, carry a design over as text, and go back to a listed point. The panel
 * itself only holds the name being typed and whether the question about clearing is open. Points,
 * counts and the current draft come in as props, and each action goes out through a handler, so
 * the lists change only when the parent passes new props. Each point is drawn by a card that
 * compares it with the current draft.
 */
import { History, Trash2 } from "lucide-react";
import { useState } from "react";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { PremiumTextInput } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";
import { PanelHead } from "../controls/panelParts";
import { PortableDraftBox, type PortableDraftBoxProps } from "./PortableDraftBox";
import { RestorePointCard } from "./RestorePointCard";
import { MAX_STORED_POINTS } from "./restorePointStorage";
import type { PremiumRestorePoint } from "./restorePoints";

interface PremiumHistoryPanelProps extends PortableDraftBoxProps {
  /**
   * Shown in the given order, one card each. The ids serve as React keys, so no two entries may
   * share one.
   */
  entries: readonly PremiumRestorePoint[];
  /**
   * Each card compares its point with this draft, so a new object here makes all the cards compare
   * again.
   */
  currentDraft: PremiumStoreConfig;
  store: StoreRecord;
  /** How many restore points this device keeps. */
  persistentHistoryCount: number;
  /**
   * Gets a trimmed label that is never empty.
   */
  onCreate: (label: string) => void;
  onRestore: (pointId: string) => void;
  /**
   * Called only after the owner has confirmed the deletion.
   */
  onClearPersistentHistory: () => void;
}

/** Lets the owner return to an earlier design, and take the design to another device. */
export function PremiumHistoryPanel(props: PremiumHistoryPanelProps) {
  // onRestore goes to the cards as it is. Wrapped in a new function at each render, it would
  // defeat their memo, and each change of the name would draw every card again.
  const { entries, currentDraft, store, persistentHistoryCount, onCreate, onRestore } = props;
  const [name, setName] = useState("");
  const create = () => {
    // " Final " becomes "Final", while a name of nothing but blanks counts as none and becomes
    // "Punto manual".
    onCreate(name.trim() || "Punto manual");
    // Empties the field, so a second press doesn't create another point under the same name.
    setName("");
  };
  // The clear button only opens or closes the question. Deleting takes a second press, on the
  // button within it, because the points can't be recovered.
  const [isClearing, setClearing] = useState(false);
  const clear = () => {
    // Closes the question together with the deletion. Otherwise it would stay open and ask about
    // points that the owner has already given up.
    setClearing(false);
    props.onClearPersistentHistory();
  };
  return (
    <div data-premium-builder-session-history="true" className="flex flex-col gap-4 p-4">
      <div
        data-premium-builder-persistent-history="true"
        data-premium-builder-persistent-history-count={persistentHistoryCount}
      >
        <PanelHead
          eyebrow="Historial de sesion"
          title="Puntos de restauracion"
          text="Guarda estados locales mientras disenas. Restaurar vuelve el builder a ese borrador sin publicar ni escribir remoto."
        />
        <p className="mt-1 text-caption text-muted">
          {`Se conservan hasta ${MAX_STORED_POINTS} puntos en este dispositivo. Puntos actuales: ${persistentHistoryCount}. No llegan a tus otros dispositivos.`}
        </p>
      </div>
      <div className="flex flex-col gap-2">
        <PremiumTextInput
          aria-label="Nombre del punto"
          placeholder="Nombre del punto, por ejemplo: Home final antes de publicar"
          maxLength={80}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <PanelButton icon={History} onClick={create}>
          Crear punto de restauracion
        </PanelButton>
        <PanelButton icon={Trash2} aria-expanded={isClearing} onClick={() => setClearing(!isClearing)}>
          Limpiar historial del dispositivo
        </PanelButton>
        {isClearing && (
          <div role="alert" className="flex flex-col gap-2 rounded-control bg-surface-2 p-3 text-small">
            <p>¿Borrar todos los puntos de este dispositivo? No se pueden recuperar.</p>
            <div className="flex flex-wrap gap-1.5">
              <PanelButton aria-pressed onClick={clear}>
                Borrar los puntos
              </PanelButton>
              <PanelButton onClick={() => setClearing(false)}>Cancelar</PanelButton>
            </div>
          </div>
        )}
      </div>
      <PortableDraftBox
        onExportPortableDraft={props.onExportPortableDraft}
        onImportPortableDraft={props.onImportPortableDraft}
      />
      {entries.map((point) => (
        <RestorePointCard
          key={point.id}
          point={point}
          currentDraft={currentDraft}
          store={store}
          onRestore={onRestore}
        />
      ))}
      <div className="rounded-card bg-surface-2 p-3 text-caption">
        <p className="font-semibold">Local y seguro</p>
        <p className="text-muted">
          Este historial vive en este dispositivo con limite de tamano. Para conservar cambios entre dispositivos usa
          Guardar.
        </p>
      </div>
    </div>
  );
}
