/*
 * Shows a restaurant owner the next step towards taking orders, the areas of settings, and the
 * dialogs that open from them. A store outside restaurant mode gets only a card that says where to
 * turn the mode on. Otherwise one hub object is built on each render from the form's values, the
 * server check and the table list, and the banner, the cards and the dialogs read from it and act
 * through it. Changes to settings go into the form and wait to be saved, while work on tables goes
 * to the cloud at once.
 */
import { ArrowRight, BadgeCheck, Plus, TriangleAlert } from "lucide-react";
import { type ReactNode, Suspense, useState } from "react";
import { isRestaurantModeEnabled } from "../../../core/rules/restaurantMode";
import { type CatalogCategory, getVisibleCatalogCategories } from "../../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { IdentityValues } from "../../../store-settings/identitySettings";
import { SettingsEntry } from "../../../store-settings/SettingsEntry";
import type { SettingsSectionProps } from "../../../store-settings/settingsSection";
import { BusySpinner, QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import type { MarkDish } from "../../menu/dishMarks";
import { CreateTableDialog } from "../../tables/CreateTableDialog";
import { canCreateTables } from "../../tables/canCreateTables";
import type { AdministeredTable } from "../../tables/tableRecord";
import { emptyTableForm, useTableActions } from "../../tables/useTableActions";
import { resolveRestaurantOperatingModel } from "../operatingModel";
import { getQrReadiness, type QrReadiness } from "./qrReadiness";
import type { RestaurantHub } from "./restaurantHub";
import { SettingsAreaDialog } from "./SettingsAreaDialog";
import { restaurantSettingsAreas, type SettingsArea } from "./settingsAreas";
import { getStartAction } from "./startAction";
import type { RestaurantTaskId } from "./tasks";
import { useOpenRestaurant } from "./useOpenRestaurant";
import { useServerCheck } from "./useServerCheck";
import { type RestaurantAccount, useTableList } from "./useTableList";

/**
 * The part of the settings form that the hub reads. Pickup lies beside the restaurant, not inside
 * it, which is why the hub has a switch for it apart from updateRestaurant.
 */
type HubValues = Pick<IdentityValues, "name" | "businessType" | "restaurant"> & {
  catalogCategories: CatalogCategory[];
  catalogPickupEnabled: boolean;
};

export interface RestaurantManagementProps
  extends Pick<SettingsSectionProps<HubValues>, "values" | "change" | "showNotification"> {
  account: RestaurantAccount;
  /** The cloud knows that the store is a restaurant. Before, it has no tables. */
  isSaved: boolean;
  /** The id of the published menu; empty until there is one. */
  catalogId: string;
  products: readonly InventoryProduct[];
  markDish: MarkDish;
  onOpenMenuSettings: () => void;
  /** A table's code, to be printed. */
  renderTableCode: (table: AdministeredTable, onClose: () => void) => ReactNode;
}

/** How a restaurant works, in one place. */
export function RestaurantManagementSection(props: RestaurantManagementProps) {
  // These two ids, the menu's id and isSaved make up the key below, as in "ana:S1:fogon:true". A
  // first published menu or a first save changes it too, which closes open dialogs and drops a
  // half-typed table.
  const { ownerUid, storeId } = props.account;
  // Decided before OpenRestaurant is drawn, so its hooks do not run and no check or table list is
  // asked for on behalf of another kind of shop.
  if (!isRestaurantModeEnabled(props.values)) return <ActivationCard />;
  // Another restaurant gets new forms, so that nothing begun for one goes on in the next.
  return <OpenRestaurant key={[ownerUid, storeId, props.catalogId, props.isSaved].join(":")} {...props} />;
}

/**
 * Has no control of its own. As soon as the form's values turn the mode on, the section draws the
 * hub in its place.
 */
function ActivationCard() {
  return (
    <section className="rounded-card border border-line bg-surface p-4">
      <p className="text-muted text-small">Configuración centralizada</p>
      <h3 className="font-semibold">Quorvi Restaurantes</h3>
      <p className="mt-1 text-muted">
        Activa el modo Restaurante desde Administración → Personalización → Ajusta las opciones para tu tipo de negocio.
      </p>
    </section>
  );
}

/**
 * Where the owner is in the settings. Without a task the dialog stands at the area's list of
 * options. Both sit in one state, so a task cannot be open without its area.
 */
interface OpenPlace {
  area: SettingsArea;
  task?: RestaurantTaskId;
}

function OpenRestaurant(props: RestaurantManagementProps) {
  const { values, catalogId, account } = props;
  const [open, setOpen] = useState<OpenPlace>();
  const [isCreating, setCreating] = useState(false);
  // Kept here and not in the dialog, so what was typed outlives closing it and a failed attempt.
  // Only a successful creation empties it.
  const [tableForm, setTableForm] = useState(emptyTableForm);
  const [shownTable, setShownTable] = useState<AdministeredTable>();
  const { updateRestaurant, switchPickup, showNotification } = useOpenRestaurant(props);
  const server = useServerCheck(catalogId);
  // The same list goes to the hub and to the table actions, so a table that is made or paused
  // there shows up in the cards here.
  const list = useTableList({ account, isSaved: props.isSaved, showNotification });
  const hub: RestaurantHub = {
    restaurant: values.restaurant,
    updateRestaurant,
    capabilities: resolveRestaurantOperatingModel(values.restaurant).capabilities,
    offersPickup: values.catalogPickupEnabled,
    switchPickup,
    account,
    storeName: values.name,
    catalogId,
    server,
    tables: list,
    tableActions: useTableActions({ account, catalogId, list, showNotification }),
    // Only opens the dialog. The function of the same name further down is the one that sends the
    // table to the cloud.
    createTable: () => setCreating(true),
    showTableCode: setShownTable,
    // Callers name just the task, and its area is looked up, so a task can move to another area
    // without changing them. A name that no area lists opens nothing, and the cast rests on that
    // match.
    openTask: (task) => {
      const area = restaurantSettingsAreas.find(({ tasks }) => tasks.some((entry) => entry.task === task));
      if (area) setOpen({ area, task: task as RestaurantTaskId });
    },
    categories: getVisibleCatalogCategories(values.catalogCategories),
    products: props.products,
    markDish: props.markDish,
    showNotification,
  };
  // Sets the area without a task, so a task that was open before is left and the owner starts at
  // the options. An unknown id changes nothing.
  const openArea = (id: string) => {
    const area = restaurantSettingsAreas.find((known) => known.id === id);
    if (area) setOpen({ area });
  };
  // Sends the form as it stood when the button was pressed. Without a table in return, the dialog
  // and its text stay, so the owner can send the same one again. After a success the dialog
  // closes, the form is emptied for the next table, and the new code is shown for printing.
  const createTable = async () => {
    const table = await hub.tableActions.create(tableForm);
    if (!table) return;
    setCreating(false);
    setTableForm(emptyTableForm);
    setShownTable(table);
  };
  return (
    <div data-restaurant-settings-hub className="flex flex-col gap-4">
      <header>
        <p className="text-muted text-small">Configuración del restaurante</p>
        <h3 className="font-semibold text-title">Empieza fácil. Activa lo avanzado cuando lo necesites.</h3>
        <p className="mt-1 max-w-prose text-muted">
          La operación básica queda al frente; cada ajuste profesional vive en su propio espacio.
        </p>
      </header>
      <ReadinessBanner {...getQrReadiness(hub)} />
      <StartCard hub={hub} onOpenArea={openArea} onOpenMenuSettings={props.onOpenMenuSettings} />
      <AreaGroup
        title="Operación esencial"
        areas={restaurantSettingsAreas.filter(({ isForLater }) => !isForLater)}
        hub={hub}
        onOpenArea={openArea}
      />
      <AreaGroup
        title="Cuando el restaurante crezca"
        areas={restaurantSettingsAreas.filter(({ isForLater }) => isForLater)}
        hub={hub}
        onOpenArea={openArea}
      />
      <p className="text-muted text-small">
        <strong className="text-ink">Ajustes:</strong> se aplican con Guardar cambios solo a este restaurante, sin
        modificar las demás sedes o negocios. <strong className="text-ink">Mesas y QR:</strong> crear, pausar, mover o
        reemplazar guarda de inmediato.
      </p>
      {open && (
        <SettingsAreaDialog
          hub={hub}
          {...open}
          onTaskSelect={(task) => setOpen({ ...open, task })}
          onClose={() => setOpen(undefined)}
        />
      )}
      {isCreating && (
        <CreateTableDialog
          hub={hub}
          form={tableForm}
          onChange={(patch) => setTableForm((before) => ({ ...before, ...patch }))}
          create={createTable}
          onClose={() => setCreating(false)}
        />
      )}
      {shownTable && (
        <Suspense fallback={null}>{props.renderTableCode(shownTable, () => setShownTable(undefined))}</Suspense>
      )}
    </div>
  );
}

/**
 * Needs an entry for each state that getQrReadiness can give, because the banner takes its look
 * apart without a check. The icons are hidden from screen readers, so the label has to carry the
 * meaning.
 */
const READINESS_LOOKS = {
  ready: { className: "bg-good-ground text-good", sign: <BadgeCheck size={20} aria-hidden /> },
  checking: { className: "bg-surface-2 text-muted", sign: <BusySpinner /> },
  warning: { className: "bg-warn-ground text-warn", sign: <TriangleAlert size={20} aria-hidden /> },
};

/**
 * The status role lets a screen reader announce the change, for instance from checking to ready,
 * without moving the focus.
 */
function ReadinessBanner({ state, label, description }: QrReadiness) {
  const { className, sign } = READINESS_LOOKS[state];
  return (
    <div role="status" className={`flex items-center gap-3 rounded-card p-3 ${className}`}>
      <span className="grid size-6 shrink-0 place-items-center">{sign}</span>
      <span>
        <strong className="block">{label}</strong>
        <span className="text-small">{description}</span>
      </span>
    </div>
  );
}

interface StartCardProps {
  hub: RestaurantHub;
  onOpenArea: (id: string) => void;
  onOpenMenuSettings: () => void;
}

/**
 * Offers one step at a time. getStartAction picks it from the state of the hub, and its label
 * serves as both heading and button text. Where it names no action, the button is disabled and the
 * description has to explain why. The link to the tables appears once at least one is known.
 */
function StartCard({ hub, onOpenArea, onOpenMenuSettings }: StartCardProps) {
  const { label, description, action } = getStartAction(hub);
  // Turns the name of an action into what the button does. The names have to match those of
  // getStartAction.
  const steps = {
    chooseModel: () => hub.openTask("model"),
    publishMenu: onOpenMenuSettings,
    checkAgain: hub.server.checkAgain,
    // The button hands its click event to the step it runs. The wrapper keeps that event from
    // reaching load as an argument.
    loadTables: () => hub.tables.load(),
    createTable: hub.createTable,
  };
  // Chooses only the icon, a plus where tables can be made and an arrow otherwise. What the button
  // does depends on the action alone.
  const canCreate = hub.capabilities.tableService && canCreateTables(hub);
  return (
    <section
      id="restaurant-settings-start"
      aria-label="Empezar a operar"
      className="flex flex-wrap items-center gap-3 rounded-card border border-line bg-surface p-4"
    >
      <div className="min-w-0 grow basis-60">
        <p className="text-muted text-small">Empezar a operar</p>
        <h4 className="font-semibold">{label}</h4>
        <p className="mt-1 text-muted text-small">{description}</p>
      </div>
      <QuorviPrimaryButton icon={canCreate ? Plus : ArrowRight} disabled={!action} onClick={action && steps[action]}>
        {label}
      </QuorviPrimaryButton>
      {hub.tables.tables.length > 0 && (
        <button
          type="button"
          onClick={() => onOpenArea("tables")}
          className="min-h-11 basis-full text-left font-medium underline underline-offset-4"
        >
          Administrar mesas y QR
        </button>
      )}
    </section>
  );
}

interface AreaGroupProps {
  title: string;
  areas: readonly SettingsArea[];
  hub: RestaurantHub;
  onOpenArea: (id: string) => void;
}

/**
 * Draws the areas it is given in their order; the caller has already split them into essential and
 * later ones. An area without getState shows no state. The others get the whole hub, so what they
 * say follows unsaved changes in the form as well as the table list. The data attribute carries
 * the area's id, by which the tests find an entry.
 */
function AreaGroup({ title, areas, hub, onOpenArea }: AreaGroupProps) {
  return (
    <section aria-label={title} className="flex flex-col gap-2">
      <h4 className="font-semibold">{title}</h4>
      <div className="grid gap-2 sm:grid-cols-2">
        {areas.map(({ id, icon, title: name, text, getState }) => (
          <SettingsEntry
            key={id}
            data-restaurant-settings-entry={id}
            aria-haspopup="dialog"
            icon={icon}
            title={name}
            text={text}
            state={getState?.(hub)}
            onClick={() => onOpenArea(id)}
          />
        ))}
      </div>
    </section>
  );
}
