/*
 * Shows one card per ordering platform in the settings, where it can be marked for preparation,
 * given the branch's ID and have external IDs paired with dishes. Edits travel upward as patches:
 * a row patches its mapping, a card patches its platform, and the section hands the hub a complete
 * new aggregators value, so no card keeps a draft of its own. The readiness check runs the other
 * way: it asks the cloud, keeps the answer in the section and gives each card the entry that bears
 * its id. That answer describes the saved settings, not what is being typed.
 */
import { Plus, ShieldCheck, Trash2 } from "lucide-react";
import { useState } from "react";
import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { aggregatorHelpUrl } from "../../core/settings/deploymentSettings";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { TypedTextField } from "../../ui/controls/TypedTextField";
import { FoldedSection } from "../../ui/FoldedSection";
import { listRoutableProducts } from "../kitchen/routeEdits";
import { readTrimmed } from "../kitchen/stations";
import { DishField } from "../menu/DishField";
import { awaitAnswer } from "../operations/shellServices";
import {
  type AggregatorMapping,
  MOST_MAPPINGS,
  normalizeRestaurantAggregators,
  type RestaurantAggregator,
  restaurantAggregatorProviders,
} from "../settings/aggregators";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { type AggregatorReadiness, aggregatorConnectionStatusLabels } from "./aggregatorReadiness";

/** Prepares the link to platforms that bring orders. It connects none, and asks for no keys. */
export default function RestaurantAggregatorSettingsSection({ hub }: RestaurantTaskProps) {
  const { restaurant, updateRestaurant, account, showNotification } = hub;
  // Starts empty, so `find` gives each card undefined and no result is shown until a check has
  // succeeded.
  const [readiness, setReadiness] = useState<readonly AggregatorReadiness[]>([]);
  // One list serves both the suggestion for a new mapping and the picker in each row.
  const dishes = listRoutableProducts(hub.products);
  // Read anew from the hub on each render. Incomplete entries have to survive this step, because a
  // mapping starts out with an empty external ID and is filled in afterwards.
  const settings = normalizeRestaurantAggregators(restaurant.aggregators, { preserveIncomplete: true });
  // Swaps in one platform by id and leaves the others as they are. The merge is shallow: a patch
  // with `mappings` replaces the whole array, so callers must pass the complete new list and not
  // just the changed row.
  const changeProvider = (id: string, patch: Partial<RestaurantAggregator>) => {
    const providers = settings.providers.map((provider) => (provider.id === id ? { ...provider, ...patch } : provider));
    updateRestaurant({ aggregators: { ...settings, providers } });
  };
  // Sends only the account, so the cloud can judge nothing but what it has stored; that is why the
  // card asks to save first. A failure is reported here and not thrown on, and the result of an
  // earlier check stays on screen.
  const check = async () => {
    try {
      const answer = toFields(await awaitAnswer(restaurantClient.restaurantAggregatorReadiness({ ...account })));
      // Both levels of the answer go through `toFields` and the list through `asArray` before use.
      // The cast itself checks nothing at run time.
      setReadiness(asArray(toFields(answer.readiness).providers) as AggregatorReadiness[]);
      showNotification("Preparación de agregadores verificada.");
    } catch (error) {
      showNotification(describeFailure(error, "No fue posible verificar los agregadores."), "error");
    }
  };
  return (
    <FoldedSection title="Rappi y agregadores de pedidos" marks={{ "data-quorvi-restaurant-aggregators": "true" }}>
      <p className="rounded-control bg-warn-ground p-3 text-small text-warn">
        Quorvi todavía no recibe pedidos de Rappi. Puedes dejar listos tus platos, pero los pedidos llegan cuando Rappi
        apruebe la conexión.
      </p>
      {settings.providers.map((provider) => (
        <Provider
          key={provider.id}
          provider={provider}
          dishes={dishes}
          readiness={readiness.find(({ id }) => id === provider.id)}
          onChange={(patch) => changeProvider(provider.id, patch)}
        />
      ))}
      <CheckButton check={check} />
      <p className="text-muted text-small">Nunca pegues client secrets, tokens ni contraseñas aquí.</p>
      <a
        href={aggregatorHelpUrl}
        target="_blank"
        rel="noopener noreferrer"
        className="inline-flex min-h-11 items-center self-start font-medium underline underline-offset-4"
      >
        Consultar Integrations Manager de Rappi
      </a>
    </FoldedSection>
  );
}

/**
 * Keeps the busy flag to itself, so that starting and ending a check redraws the button and not
 * the cards.
 */
function CheckButton({ check }: { check: () => Promise<void> }) {
  const [isChecking, setChecking] = useState(false);
  const run = async () => {
    setChecking(true);
    // Relies on `check` handling its own failures: if it rejected, the next line would not run and
    // the button would go on loading.
    await check();
    setChecking(false);
  };
  return (
    <QuorviSecondaryButton icon={ShieldCheck} loading={isChecking} onClick={run} className="self-start">
      {isChecking ? "Verificando…" : "Verificar preparación guardada"}
    </QuorviSecondaryButton>
  );
}

interface ProviderProps {
  provider: RestaurantAggregator;
  dishes: readonly InventoryProduct[];
  /** Missing until it was checked. */
  readiness: AggregatorReadiness | undefined;
  /**
   * Takes just the changed fields; the section merges them into the platform with this card's id.
   */
  onChange: (patch: Partial<RestaurantAggregator>) => void;
}

/**
 * Draws one platform from its props alone. What is typed comes back through the hub as a new
 * `provider`.
 */
function Provider({ provider, dishes, readiness, onChange }: ProviderProps) {
  const { id, requested, externalStoreId, mappings } = provider;
  // An id without a known entry falls back to an empty object, so the card is drawn without a
  // title instead of failing on the destructuring.
  const { label, description } = restaurantAggregatorProviders.find((known) => known.id === id) ?? {};
  // Proposes the first dish that no row holds yet. With dishes A, B and C, of which A and C are
  // mapped, the new row gets B and an empty external ID. Once each dish has a row, pressing the
  // button adds nothing.
  const mapNext = () => {
    const next = dishes.find((dish) => !mappings.some(({ productId }) => productId === dish.id));
    if (next) onChange({ mappings: [...mappings, { providerProductId: "", productId: next.id }] });
  };
  return (
    <section aria-label={label} className="flex flex-col gap-3 rounded-card border border-line p-4">
      <header>
        <h4 className="font-semibold">{label}</h4>
        <p className="text-muted text-small">{description}</p>
      </header>
      <QuorviCheckbox
        label="Preparar"
        checked={requested}
        onChange={({ target }) => onChange({ requested: target.checked })}
      />
      <TypedTextField
        label="ID de esta sede en el proveedor"
        placeholder="Lo entrega el proveedor; no es una clave"
        maxLength={120}
        value={externalStoreId}
        read={(typed) => readTrimmed(typed, 120)}
        onChange={(storeId) => onChange({ externalStoreId: storeId })}
      />
      <div className="flex flex-wrap items-center justify-between gap-3 border-line border-t pt-3">
        <div>
          <h5 className="font-semibold">Mapeo del menú</h5>
          <p className="text-muted text-small">ID externo → plato o bebida de Quorvi. Guarda antes de verificar.</p>
        </div>
        <QuorviSecondaryButton
          icon={Plus}
          disabled={dishes.length === 0 || mappings.length >= MOST_MAPPINGS}
          onClick={mapNext}
        >
          Mapear
        </QuorviSecondaryButton>
      </div>
      {mappings.length === 0 && <p className="text-muted">Aún no hay platos o bebidas mapeados.</p>}
      {mappings.map((mapping, index) => (
        <MappingRow
          // biome-ignore lint/suspicious/noArrayIndexKey: two rows may hold the same
          key={index}
          mapping={mapping}
          dishes={dishes}
          onChange={(patch) => onChange({ mappings: mappings.with(index, { ...mapping, ...patch }) })}
          onRemove={() => onChange({ mappings: mappings.toSpliced(index, 1) })}
        />
      ))}
      {readiness && <Readiness readiness={readiness} />}
    </section>
  );
}

interface MappingRowProps {
  mapping: AggregatorMapping;
  dishes: readonly InventoryProduct[];
  /**
   * Gets one field at a time; the card lays it over the old mapping and puts the result at the
   * same index of a copied array.
   */
  onChange: (patch: Partial<AggregatorMapping>) => void;
  onRemove: () => void;
}

/**
 * Has no state. Rows are known by their position alone, so the callbacks passed in already carry
 * the index and the row need not know it.
 */
function MappingRow({ mapping, dishes, onChange, onRemove }: MappingRowProps) {
  return (
    <div className="quorvi-field-row grid grid-cols-[1fr_auto] items-end gap-2 border-line border-t pt-3 sm:grid-cols-[1fr_1fr_auto] sm:border-0 sm:pt-0">
      <TypedTextField
        label="ID externo"
        placeholder="ID externo del plato o bebida"
        className="max-sm:col-span-2"
        maxLength={160}
        value={mapping.providerProductId}
        read={(typed) => readTrimmed(typed, 160)}
        onChange={(providerProductId) => onChange({ providerProductId })}
      />
      <DishField dishes={dishes} value={mapping.productId} onChange={(productId) => onChange({ productId })} />
      <QuorviSecondaryButton icon={Trash2} aria-label="Quitar mapeo" onClick={onRemove} className="w-11 px-0" />
    </div>
  );
}

function Readiness({ readiness }: { readiness: AggregatorReadiness }) {
  const { connectionStatus, mappingCoveragePercent, duplicateProviderIds, ready } = readiness;
  // The colour follows `ready` alone. A platform with 100% coverage still gets the neutral tone
  // while `ready` is false, and duplicate IDs add a line without changing the colour. A status
  // that has no label is shown as it came.
  const tone = ready ? "bg-good-ground text-good" : "bg-info-ground text-info";
  return (
    <div role="status" className={`rounded-control p-3 text-small ${tone}`}>
      <p>
        {aggregatorConnectionStatusLabels[connectionStatus] ?? connectionStatus} · Cobertura {mappingCoveragePercent}%
      </p>
      {duplicateProviderIds.length > 0 && <p>Hay IDs externos duplicados.</p>}
    </div>
  );
}
