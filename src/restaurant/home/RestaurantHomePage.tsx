/*
 * Shows how the service goes and leads to the other pages. Orders and tables are counted by
 * summarizeRestaurantService, and the result reaches ServiceFigures if anything is known;
 * otherwise null goes there and dashes appear. Optional props decide whether the refresh button,
 * the guests' tile and the shift badge are there at all. The page itself fetches nothing:
 * refreshing and navigation are handed to the caller's functions.
 */
import { CalendarClock, House, RefreshCw, Settings } from "lucide-react";
import { useMemo } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { STATUS_TONES, type StatusTone } from "../../ui/controls/statusTones";
import { PageHead } from "../../ui/PageHead";
import { type GuestDoor, GuestsWindow } from "../guestFlow/GuestsWindow";
import type { RestaurantTable } from "../operations/operationsState";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { type RestaurantCapability, restaurantOperatingModelOptions } from "../settings/operatingModel";
import type { RestaurantSettings } from "../settings/restaurantSettings";
import { DailyTasks, type HomeRights, type HomeSection } from "./DailyTasks";
import { type ServiceSummary, summarizeRestaurantService } from "./serviceSummary";
import { TaskTile } from "./TaskTile";

/**
 * It extends HomeRights so that the page can pass its own props on as the rights of DailyTasks.
 */
export interface RestaurantHomePageProps extends HomeRights {
  storeName: string;
  restaurant: Pick<RestaurantSettings, "operatingModel" | "capabilities">;
  orders: readonly RestaurantOrder[];
  /** Missing if the profile may not see the tables. */
  tables?: readonly RestaurantTable[];
  /** Missing if the profile may not receive guests. */
  guestDoor?: GuestDoor;
  /**
   * Missing counts as zero, and the guests' tile then shows its general text. Without guestDoor
   * the number isn't shown at all.
   */
  unansweredReservations?: number;
  /** The day's cash shift; null when none is open, nothing where nobody has asked. */
  shift?: { status: string } | null;
  isOnline: boolean;
  refreshing: boolean;
  /** When the orders were read, as it is shown. */
  lastUpdatedAt: string;
  /**
   * Unlike the rights of the daily tasks, a false here removes the settings tile instead of
   * showing it disabled with a reason.
   */
  canManageRestaurant: boolean;
  onRefresh?: () => void;
  onNavigate(section: HomeSection): void;
}

/** Where the restaurant's people begin: how the service goes, and what they can do. */
export default function RestaurantHomePage(props: RestaurantHomePageProps) {
  const { storeName, restaurant, orders, tables, isOnline, refreshing, lastUpdatedAt, onRefresh, onNavigate } = props;
  // Counted again when either list is another array. A list changed in place would keep the old
  // figures, so callers have to pass a new one.
  const summary = useMemo(() => summarizeRestaurantService(orders, tables), [orders, tables]);
  // Without an answer of the cloud, an earlier copy may be shown.
  const isKnown = lastUpdatedAt !== "" || orders.length + (tables?.length ?? 0) > 0;
  // A model that isn't among the options gives undefined, and the heading falls back to "Operación
  // de restaurante".
  const model = restaurantOperatingModelOptions.find(({ id }) => id === restaurant.operatingModel);
  // The line under the figures has three cases: a time is shown if there is one, the hint to
  // refresh if there is none but onRefresh exists, and nothing without both. An earlier copy can
  // therefore show figures together with the hint. GuestsWindow gets onRefresh as onLeave, so what
  // was done there can reach the figures.
  return (
    <div data-quorvi-restaurant-home className="mx-auto flex max-w-6xl flex-col gap-4 p-4">
      <PageHead
        over="Servicio de hoy"
        icon={House}
        title={storeName || "Tu restaurante"}
        text={`${model?.label ?? "Operación de restaurante"} · pedidos, preparación y cuentas en un mismo flujo.`}
        actions={
          <>
            <QuorviStatusBadge
              tone={isOnline ? "success" : "warning"}
              label={isOnline ? "Conectado" : "Modo local"}
              className="self-center"
            />
            {onRefresh && (
              <QuorviSecondaryButton icon={RefreshCw} loading={refreshing} onClick={onRefresh}>
                {refreshing ? "Actualizando" : "Actualizar"}
              </QuorviSecondaryButton>
            )}
          </>
        }
      />
      <ServiceModes {...props} />
      <ServiceFigures summary={isKnown ? summary : null} />
      {lastUpdatedAt && (
        // "12:30 p. m." brings its own full stop.
        <p className="text-muted">{`Operación actualizada a las ${lastUpdatedAt.replace(/\.$/, "")}.`}</p>
      )}
      {!lastUpdatedAt && onRefresh && <p className="text-muted">Pulsa Actualizar para ver cómo va el servicio.</p>}
      <DailyTasks rights={props} onNavigate={onNavigate} />
      {props.guestDoor && (
        <GuestsWindow door={props.guestDoor} onLeave={onRefresh}>
          {(open) => (
            <TaskTile
              icon={CalendarClock}
              label="Reservas y espera"
              description={describeReservations(props.unansweredReservations)}
              hindrance=""
              isDaily
              onOpen={open}
            />
          )}
        </GuestsWindow>
      )}
      {props.canManageRestaurant && (
        <TaskTile
          icon={Settings}
          label="Configurar restaurante"
          description="Mesas, QR, canales, cocina, equipo y dispositivos."
          hindrance=""
          onOpen={() => onNavigate("admin")}
        />
      )}
    </div>
  );
}

/**
 * The default covers a missing count: 3 gives "Reservas por confirmar: 3.", while 0 and undefined
 * give the invitation. Being a const below its user is fine, as the page renders after the module
 * has been evaluated.
 */
const describeReservations = (unansweredCount = 0): string =>
  unansweredCount > 0
    ? `Reservas por confirmar: ${unansweredCount}.`
    : "Recibe a quien reservó y a quien espera una mesa.";

/**
 * The badges appear in this order, whatever the order of the capabilities in the settings.
 */
const serviceModes: readonly [RestaurantCapability, string][] = [
  ["tableService", "Servicio a mesa"],
  ["counterService", "Mostrador"],
  ["delivery", "Domicilios"],
  ["selfOrdering", "Pedido QR"],
];

/**
 * The shift badge has to tell undefined from null. Undefined leaves it out; null, or a status
 * other than "open", gives the warning.
 */
function ServiceModes({ restaurant, shift }: Pick<RestaurantHomePageProps, "restaurant" | "shift">) {
  const modes = serviceModes.filter(([capability]) => restaurant.capabilities[capability]);
  return (
    <ul aria-label="Servicios" className="flex flex-wrap gap-2">
      {modes.map(([capability, label]) => (
        <li key={capability}>
          <QuorviStatusBadge label={label} />
        </li>
      ))}
      {shift !== undefined && (
        <li>
          <QuorviStatusBadge
            tone={shift?.status === "open" ? "success" : "warning"}
            label={shift?.status === "open" ? "Jornada abierta" : "Sin jornada abierta"}
          />
        </li>
      )}
    </ul>
  );
}

/**
 * Each name has to be a field of ServiceSummary. The tables have no tone, so their card stays
 * plain at any number.
 */
const figures: readonly { name: keyof ServiceSummary; label: string; tone?: StatusTone }[] = [
  { name: "received", label: "Recibidos", tone: "info" },
  { name: "preparing", label: "En preparación", tone: "warning" },
  { name: "ready", label: "Listos", tone: "success" },
  { name: "occupiedTables", label: "Mesas activas" },
];

/** Figures to be read in passing, from the other end of the counter. Unknown ones aren't shown as zero. */
function ServiceFigures({ summary }: { summary: ServiceSummary | null }) {
  // Number and colour treat zero differently. The number uses ??, so 0 is shown as 0 and a dash
  // stands for a null summary or a missing field; the colour asks for a truthy value, so 0 stays
  // plain. Two received orders give "2" in the info tone, none give a plain "0".
  return (
    <dl className="grid grid-cols-2 gap-3 lg:grid-cols-4">
      {figures.map(({ name, label, tone }) => (
        <div
          key={name}
          className={`flex flex-col-reverse rounded-card p-3 md:p-4 ${tone && summary?.[name] ? STATUS_TONES[tone] : "bg-surface-2"}`}
        >
          <dt className="font-semibold">{label}</dt>
          <dd className="font-bold text-[2.5rem] text-ink tabular-nums leading-tight">{summary?.[name] ?? "–"}</dd>
        </div>
      ))}
    </dl>
  );
}
