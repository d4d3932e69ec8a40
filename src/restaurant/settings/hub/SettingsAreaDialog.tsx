import { ArrowLeft } from "lucide-react";
import { Suspense, useState } from "react";
import { SettingsEntry } from "../../../store-settings/SettingsEntry";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../../ui/ScreenLoading";
import type { RestaurantHub } from "./restaurantHub";
import type { SettingsArea } from "./settingsAreas";
import { getRestaurantTask, type RestaurantTaskId } from "./tasks";

interface AreaDialogProps {
  hub: RestaurantHub;
  area: SettingsArea;
  /** The open task; missing while the area shows its list. */
  task?: RestaurantTaskId;
  onTaskSelect: (task?: RestaurantTaskId) => void;
  onClose: () => void;
}

/** One area of the restaurant's settings: what can be set there, and the form of the one that was chosen. */
export function SettingsAreaDialog({ hub, area, task, onTaskSelect, onClose }: AreaDialogProps) {
  const [leftTask, setLeftTask] = useState<RestaurantTaskId>();
  const leaveTask = () => {
    setLeftTask(task);
    onTaskSelect();
  };
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={area.title}
      maxWidth="sm:max-w-3xl"
      mobileFull
      allowTouchScroll
      backLayerId={`restaurant:settings:${area.id}`}
      backLayerLabel={`restaurant:settings:${area.id}`}
      backLayerPriority={920}
      bodyClassName="flex flex-col gap-4 *:shrink-0"
    >
      {task ? (
        <OpenTask key={task} hub={hub} task={task} onBack={leaveTask} />
      ) : (
        <AreaMenu hub={hub} area={area} leftTask={leftTask} onTaskSelect={onTaskSelect} />
      )}
    </QuorviModal>
  );
}

interface AreaMenuProps extends Pick<AreaDialogProps, "hub" | "area" | "onTaskSelect"> {
  /** The task that was just left. Somebody who comes back from it goes on from there. */
  leftTask?: RestaurantTaskId;
}

function AreaMenu({ hub, area, leftTask, onTaskSelect }: AreaMenuProps) {
  return (
    <>
      <header>
        <h3 className="font-semibold">{area.heading}</h3>
        <p className="mt-1 max-w-prose text-muted text-small">{area.advice}</p>
      </header>
      {area.Lead && <area.Lead hub={hub} />}
      {area.tasks
        .filter(({ isOffered }) => isOffered?.(hub.capabilities) ?? true)
        .map(({ task, icon, title, text, getState }) => (
          <SettingsEntry
            key={task}
            ref={task === leftTask ? focusAtOnce : undefined}
            data-restaurant-settings-entry={task}
            icon={icon}
            title={title}
            text={text}
            state={getState?.(hub)}
            onClick={() => onTaskSelect(task)}
          />
        ))}
    </>
  );
}

function OpenTask({ hub, task, onBack }: { hub: RestaurantHub; task: RestaurantTaskId; onBack: () => void }) {
  const { title, needs, Content, loadingText = "Preparando esta configuración…" } = getRestaurantTask(task);
  // Some capabilities end with the switch of their own task, which stays for whoever pressed it by mistake.
  const [isOffered] = useState(!needs || hub.capabilities[needs]);
  return (
    <>
      <header className="flex flex-col gap-2">
        <QuorviSecondaryButton
          icon={ArrowLeft}
          aria-label="Volver a las opciones"
          onClick={onBack}
          className="self-start"
        >
          Opciones
        </QuorviSecondaryButton>
        <h3 ref={focusAtOnce} tabIndex={-1} className="font-semibold text-title outline-none">
          {title}
        </h3>
        <p className="max-w-prose text-muted text-small">
          Los cambios de configuración se aplican cuando guardas Administración; las acciones sobre mesas indican cuando
          se guardan inmediatamente.
        </p>
      </header>
      {isOffered && (
        <Suspense fallback={<ScreenLoading label={loadingText} />}>
          <Content hub={hub} onClose={onBack} />
        </Suspense>
      )}
    </>
  );
}

/** The pressed element is gone, so the keyboard continues here. */
const focusAtOnce = (element: HTMLElement | null) => element?.focus();
