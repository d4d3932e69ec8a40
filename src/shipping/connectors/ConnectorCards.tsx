/*
 * Draws a card for each connector that the registry lists for the store's country and flags. The
 * registry alone decides which connectors appear and in what order; `connections` is only looked
 * up by connector id to mark a card as connected. A card gets its descriptor, that one boolean and
 * a callback bound to its connector. Nothing is kept in state here, so a new connection shows once
 * the parent passes a new record.
 */
import { toFields } from "../../core/rules/cloudValues";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import type { CarrierDescriptor } from "./carrierDescriptor";
import { listShippingConnectors } from "./connectorRegistry";

/**
 * Typed over the descriptor's statuses, so a status added there doesn't compile until it has a
 * text here.
 */
const connectorStatusLabels: Record<CarrierDescriptor["status"], string> = {
  available: "Disponible",
  sandbox: "Piloto controlado",
  planned: "Proximamente",
  disabled: "Pausado",
};

const CATEGORY_LABELS: Record<CarrierDescriptor["category"], string> = {
  aggregator: "Agregador",
  direct: "Conexion directa",
  certified: "Certificado por Quorvi",
};

interface ConnectorCardsProps {
  /**
   * The registry normalizes it: "co" counts as "CO", and a code that yields no two letters matches
   * only the connectors for all countries.
   */
  countryCode: string;
  /** The store's feature flags, by name. */
  flags: unknown;
  /** What the store's record says about the account of each connector. */
  connections: unknown;
  onSelect: (connector: CarrierDescriptor) => void;
}

/** Shows the connectors that are available to the store, and whether each is connected. */
export function ShippingConnectorCards({ countryCode, flags, connections, onSelect }: ConnectorCardsProps) {
  return (
    <ul className="grid grid-cols-[repeat(auto-fill,minmax(min(100%,15rem),1fr))] gap-3">
      {listShippingConnectors({ countryCode, flags }).map((connector) => {
        // The record may say it in two ways, `connected: true` or `status: "connected"`. A
        // connector without an entry, or with a text such as "true", counts as not connected.
        const { connected, status } = toFields(toFields(connections)[connector.id]);
        return (
          <ConnectorCard
            key={connector.id}
            connector={connector}
            isConnected={connected === true || status === "connected"}
            onSelect={() => onSelect(connector)}
          />
        );
      })}
    </ul>
  );
}

interface ConnectorCardProps {
  connector: CarrierDescriptor;
  isConnected: boolean;
  onSelect: () => void;
}

/**
 * Connection and status act separately. The badge shows the status only while there is no
 * connection, whereas the status alone decides whether the button can be pressed. A `planned`
 * connector without an account thus reads "Proximamente" above a locked "Aun no disponible".
 */
function ConnectorCard({ connector, isConnected, onSelect }: ConnectorCardProps) {
  const { id, displayName, level, category, status, capabilities } = connector;
  const isUsable = status === "available" || status === "sandbox";
  return (
    <li data-shipping-connector={id} className="flex flex-col gap-2 rounded-control border border-line p-3">
      <div className="flex items-start justify-between gap-2">
        <h4 className="min-w-0 font-medium">{displayName}</h4>
        <QuorviStatusBadge tone={isConnected ? "success" : "neutral"} className="shrink-0">
          {isConnected ? "Conectado" : connectorStatusLabels[status]}
        </QuorviStatusBadge>
      </div>
      <p className="text-muted text-small">{`Nivel ${level} · ${CATEGORY_LABELS[category]}`}</p>
      <p className="mb-auto text-muted text-small">{capabilities.slice(0, 4).join(" · ")}</p>
      <QuorviSecondaryButton disabled={!isUsable} onClick={onSelect}>
        {isConnected ? "Administrar" : isUsable ? "Conectar" : "Aun no disponible"}
      </QuorviSecondaryButton>
    </li>
  );
}
