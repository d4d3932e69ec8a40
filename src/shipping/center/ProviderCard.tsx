/*
 * Renders one carrier connector as a list item, with the controls that fit its state. A connector
 * that takes an API key and isn't connected yet offers a button that opens the key form, while a
 * connected one offers to disconnect. The card remembers only whether the form is open, and the
 * form holds the typed key. The work itself is done by the parent's callbacks, and the answer of
 * `onConnect` decides whether the form closes.
 */
import { type KeyboardEvent, useState } from "react";
import { describeMissingService } from "../../core/rules/outsideServices";
import { isServiceConnected } from "../../core/settings/connectedServices";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { type CarrierDescriptor, shippingCapabilityLabels } from "../connectors/carrierDescriptor";
import { getShippingProviderCardTone } from "./shippingTexts";
import type { StoreConnector } from "./storeConnectors";

/**
 * The `Record` type makes the compiler demand a text here for each category that
 * `CarrierDescriptor` allows.
 */
const CATEGORY_LABELS: Record<CarrierDescriptor["category"], string> = {
  aggregator: "Agregador",
  direct: "Conector directo",
  certified: "SDK certificado",
};

/**
 * Indexed with the result of `getShippingProviderCardTone`, so its results and these keys must
 * stay in step. A planned connector gets "muted" there even when it has an account.
 */
const TONES = {
  muted: "border-line bg-surface-2",
  connected: "border-good bg-good-ground",
  plain: "border-line bg-surface",
};

interface ProviderCardProps {
  connector: StoreConnector;
  /**
   * True only while this card's own action runs. The buttons of the other cards stay enabled
   * meanwhile, but `run` ignores a press on them.
   */
  isConnecting: boolean;
  isDisconnecting: boolean;
  /** Resolves to false when the account wasn't connected. */
  onConnect: (apiKey: string) => Promise<boolean>;
  onDisconnect: () => void;
}

/** Shows what one connector can do, and the store's account with it. */
export function ProviderCard({ connector, isDisconnecting, onDisconnect, ...form }: ProviderCardProps) {
  const { id, displayName, level, category, status, connected, capabilities, authType, canConnect } = connector;
  const [isFormOpen, setFormOpen] = useState(false);
  // Without this service the button to connect is disabled and a text below it says why.
  // Disconnecting doesn't depend on it.
  const isServed = isServiceConnected("connectors");
  // A connector with another `authType` gets no button to connect. When a reload of the list turns
  // `connected` to true, this becomes false and the form disappears even if it was open.
  const takesKey = !connected && status !== "planned" && authType === "api_key";
  // Used only while there is no account, since "Conectado" takes precedence in the badge, even for
  // a planned connector.
  const badge = status === "planned" ? "Próximamente" : "Disponible";
  return (
    <li
      data-shipping-provider={id}
      className={`flex flex-col gap-3 rounded-card border p-4 ${TONES[getShippingProviderCardTone(connector)]}`}
    >
      <div className="flex items-start justify-between gap-2">
        <div className="min-w-0">
          <h4 className="font-medium">{displayName}</h4>
          <p className="text-muted text-small">{`Nivel ${level} · ${CATEGORY_LABELS[category]}`}</p>
        </div>
        <QuorviStatusBadge tone={connected ? "success" : "neutral"} className="shrink-0">
          {connected ? "Conectado" : badge}
        </QuorviStatusBadge>
      </div>
      <ul className="mb-auto flex flex-wrap gap-1.5">
        {capabilities.map((capability) => (
          <li key={capability} className="rounded-full border border-line bg-surface px-2.5 py-0.5 text-small">
            {shippingCapabilityLabels[capability]}
          </li>
        ))}
      </ul>
      {takesKey && isFormOpen && <KeyForm {...form} canConnect={canConnect} onClose={() => setFormOpen(false)} />}
      {takesKey && !isFormOpen && (
        <QuorviSecondaryButton disabled={!canConnect || !isServed} onClick={() => setFormOpen(true)}>
          Conectar cuenta
        </QuorviSecondaryButton>
      )}
      {takesKey && !isServed && <p className="text-muted text-small">{describeMissingService("connectors")}</p>}
      {id === "99envios" && !connected && (
        <p className="text-muted text-small">La conexión heredada de 99Envios sigue disponible en Carrito.</p>
      )}
      {connected && (
        <QuorviSecondaryButton disabled={isDisconnecting} onClick={onDisconnect}>
          Desconectar
        </QuorviSecondaryButton>
      )}
    </li>
  );
}

interface KeyFormProps extends Pick<ProviderCardProps, "isConnecting" | "onConnect"> {
  canConnect: boolean;
  onClose: () => void;
}

/** Asks for the key. It is only held in this form, and stored nowhere on the device. */
function KeyForm({ isConnecting, onConnect, canConnect, onClose }: KeyFormProps) {
  // Closing the form unmounts it, which drops the typed key. A form that is opened again starts
  // empty.
  const [apiKey, setApiKey] = useState("");
  // `canConnect` counts here too, because it can change while the form is already open.
  const isBlocked = isConnecting || !canConnect;
  const connect = async () => {
    // The check repeats the button's `disabled`, since "Enter" gets here without the button. When
    // `onConnect` resolves to false, the form stays open with its key, ready for another try.
    if (!isBlocked && (await onConnect(apiKey))) onClose();
  };
  // "Enter" would otherwise submit the settings around this form.
  const connectByKey = (event: KeyboardEvent) => {
    if (event.key !== "Enter") return;
    event.preventDefault();
    // Nothing waits for this promise, so `onConnect` has to report a failure by resolving to false
    // and not by rejecting.
    void connect();
  };
  return (
    <div className="flex flex-col gap-3">
      <QuorviTextField
        type="password"
        label="API key"
        autoComplete="new-password"
        autoFocus
        value={apiKey}
        onChange={({ target }) => setApiKey(target.value)}
        onKeyDown={connectByKey}
        hint="Se envía cifrada una sola vez, y no queda guardada en este dispositivo."
      />
      <div className="flex flex-wrap gap-2 *:grow">
        <QuorviSecondaryButton onClick={onClose}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton disabled={isBlocked} onClick={connect}>
          Validar y conectar
        </QuorviPrimaryButton>
      </div>
    </div>
  );
}
