import {
  Boxes,
  Calculator,
  Calendar,
  Check,
  ClipboardList,
  FileUp,
  Globe,
  type LucideIcon,
  MessagesSquare,
  Package,
  Scale,
  ShoppingBag,
  Sparkles,
  Store,
  Truck,
  Utensils,
  Wallet,
  Warehouse,
} from "lucide-react";
import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import {
  type BusinessCapabilities,
  getBusinessCapabilityPreset,
  inventoryCapabilities,
  resolveBusinessCapabilities,
  withoutInventory,
} from "./businessCapabilities";
import {
  type BusinessCapability,
  type BusinessCapabilityDefinition,
  type BusinessType,
  businessTypeDefinitions,
  getBusinessCapabilityDefinitions,
  getBusinessTypeDefinition,
  isBusinessTypeAvailable,
} from "./businessTypes";

interface BusinessProfileWizardProps {
  isOpen: boolean;
  store: Partial<StoreRecord>;
  /** True for a new store. Its owner has to answer before anything else can be done. */
  onboarding?: boolean;
  /** Leads out of a new store, if its owner has others. */
  wayOut?: ReactNode;
  saving?: boolean;
  onClose?: () => void;
  onComplete: (profile: { businessType: BusinessType; capabilities: BusinessCapabilities }) => unknown;
}

const ICONS: Record<string, LucideIcon> = {
  "shopping-bag": ShoppingBag,
  utensils: Utensils,
  store: Store,
  warehouse: Warehouse,
  sparkles: Sparkles,
  calendar: Calendar,
  package: Package,
  globe: Globe,
  truck: Truck,
  scale: Scale,
  boxes: Boxes,
  clipboard: ClipboardList,
  wallet: Wallet,
  calculator: Calculator,
  "file-up": FileUp,
  messages: MessagesSquare,
};

/** Asks for the kind of business, and then which parts of Quorvi it uses. It saves nothing itself. */
export default function BusinessProfileWizard(props: BusinessProfileWizardProps) {
  return props.isOpen ? <OpenWizard {...props} /> : null;
}

function OpenWizard(props: BusinessProfileWizardProps) {
  const { store, onboarding = false, saving = false, wayOut, onClose, onComplete } = props;
  const storeType = isBusinessTypeAvailable(store.businessType) ? store.businessType : undefined;
  const [typeId, setTypeId] = useState<BusinessType | undefined>(storeType);
  const [step, setStep] = useState<"type" | "capabilities">(storeType ? "capabilities" : "type");
  const [capabilities, setCapabilities] = useState(() =>
    storeType
      ? resolveBusinessCapabilities(store, { usePresetWhenMissing: onboarding })
      : getBusinessCapabilityPreset(),
  );
  const type = getBusinessTypeDefinition(typeId);
  const content = useRef<HTMLDivElement>(null);
  // Scrolls each step back to its top.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another step is the reason to run
  useLayoutEffect(() => {
    content.current?.closest("[data-quorvi-modal-scroll-area]")?.scrollTo(0, 0);
  }, [step]);

  const chooseType = (id: BusinessType) => {
    setTypeId(id);
    const own = () => resolveBusinessCapabilities({ ...store, businessType: id }, { usePresetWhenMissing: true });
    setCapabilities(onboarding ? getBusinessCapabilityPreset(id) : own());
  };
  const switchCapability = (id: BusinessCapability, isOn: boolean) => {
    setCapabilities((current) =>
      id === "inventory" && !isOn ? withoutInventory(current) : { ...current, [id]: isOn },
    );
  };

  const title =
    step === "type"
      ? "¿Qué tipo de negocio tienes?"
      : typeId === "restaurant"
        ? "Prepara tu restaurante"
        : "Personaliza tu experiencia";

  return (
    <QuorviModal
      isOpen
      onClose={onboarding ? undefined : onClose}
      title={title}
      maxWidth="sm:max-w-3xl"
      mobileFull
      backLayerId="admin:business-profile"
      backLayerLabel="Opciones para tu tipo de negocio"
      disableBackLayer={onboarding}
      bodyClassName="flex flex-col"
    >
      <div ref={content} data-quorvi-business-profile-wizard className="flex flex-1 flex-col gap-4">
        <div data-quorvi-business-profile-content className="flex flex-1 flex-col gap-4">
          {step === "type" ? (
            <TypeStep typeId={typeId} onChoose={chooseType} />
          ) : (
            <CapabilityStep
              typeId={typeId}
              eyebrow={onboarding ? "Paso 2 de 2" : (type?.shortTitle ?? "Tu negocio")}
              capabilities={capabilities}
              onChange={switchCapability}
              onChangeType={() => setStep("type")}
            />
          )}
          {wayOut && <div className="flex flex-wrap gap-2 empty:hidden">{wayOut}</div>}
        </div>
        <ModalActions data-quorvi-business-profile-actions>
          {step === "type" ? (
            <QuorviPrimaryButton disabled={!typeId} onClick={() => setStep("capabilities")} className="col-span-2">
              Continuar
            </QuorviPrimaryButton>
          ) : (
            <>
              <QuorviSecondaryButton disabled={saving} onClick={() => setStep("type")}>
                Atrás
              </QuorviSecondaryButton>
              <QuorviPrimaryButton
                disabled={!typeId}
                loading={saving}
                onClick={() => typeId && onComplete({ businessType: typeId, capabilities })}
              >
                {onboarding ? "Preparar mi negocio" : "Aplicar opciones"}
              </QuorviPrimaryButton>
            </>
          )}
        </ModalActions>
      </div>
    </QuorviModal>
  );
}

function Introduction({ eyebrow, text }: { eyebrow: string; text: string }) {
  return (
    <div className="flex flex-col gap-1">
      <p className="font-semibold text-muted text-small">{eyebrow}</p>
      <p className="text-muted">{text}</p>
    </div>
  );
}

function TypeStep({ typeId, onChoose }: { typeId?: BusinessType; onChoose: (id: BusinessType) => void }) {
  return (
    <>
      <Introduction
        eyebrow="Paso 1 de 2"
        text="Quorvi mostrará primero las herramientas que realmente necesitas. Podrás ajustar esta configuración después."
      />
      <div className="grid grid-cols-1 gap-2 sm:grid-cols-2">
        {businessTypeDefinitions.map(({ id, title, description, examples, advice, icon, available }) => {
          const Icon = ICONS[icon] ?? Store;
          const isChosen = id === typeId;
          return (
            <button
              key={id}
              type="button"
              aria-pressed={isChosen}
              disabled={!available}
              onClick={() => onChoose(id)}
              className={`flex items-start gap-3 rounded-card border p-4 text-left disabled:opacity-60 ${isChosen ? "border-ink outline-1 outline-ink" : "border-line enabled:hover:border-muted"}`}
            >
              <Icon size={21} aria-hidden className="mt-0.5 shrink-0 text-muted" />
              <span className="flex min-w-0 flex-1 flex-col gap-1">
                <span className="font-semibold">{title}</span>
                <span className="text-muted">{description}</span>
                <span className="hidden text-muted text-small sm:block">{examples}</span>
                {advice && <span className="text-small">{advice}</span>}
              </span>
              {isChosen && <Check size={18} aria-hidden className="shrink-0" />}
              {!available && (
                <span className="shrink-0 rounded-[6px] bg-surface-2 px-2 py-1 text-caption">Próximamente</span>
              )}
            </button>
          );
        })}
      </div>
    </>
  );
}

interface CapabilityStepProps {
  typeId?: BusinessType;
  eyebrow: string;
  capabilities: BusinessCapabilities;
  onChange: (id: BusinessCapability, isOn: boolean) => void;
  onChangeType: () => void;
}

function CapabilityStep({ typeId, eyebrow, capabilities, onChange, onChangeType }: CapabilityStepProps) {
  const type = getBusinessTypeDefinition(typeId);
  const Icon = ICONS[type?.icon ?? ""] ?? Store;
  return (
    <>
      <Introduction
        eyebrow={eyebrow}
        text={`Partimos de una recomendación para ${type?.shortTitle.toLowerCase() ?? "tu negocio"}. Activa únicamente lo que usarás.`}
      />
      <div className="flex flex-wrap items-center gap-3 rounded-card bg-surface-2 p-4">
        <Icon size={21} aria-hidden className="shrink-0 text-muted" />
        <div className="min-w-0 flex-1 basis-[10rem]">
          <p className="font-semibold">{type?.title}</p>
          <p className="text-muted text-small">Configuración recomendada, siempre editable.</p>
        </div>
        <QuorviSecondaryButton onClick={onChangeType}>Cambiar</QuorviSecondaryButton>
      </div>
      <div className="grid grid-cols-1 gap-2 sm:grid-cols-2">
        {getBusinessCapabilityDefinitions(typeId).map((definition) => (
          <BusinessCapabilityToggle
            key={definition.id}
            definition={definition}
            checked={capabilities[definition.id]}
            disabled={!capabilities.inventory && inventoryCapabilities.includes(definition.id)}
            onChange={(isOn) => onChange(definition.id, isOn)}
          />
        ))}
      </div>
      {typeId === "restaurant" && (
        <p className="rounded-card border border-line p-4 text-muted">
          Quorvi preparará una operación dedicada para sala, cocina, caja y domicilios. Después podrás definir el modelo
          de servicio, mesas, ubicación, QR y tiempos de preparación antes de publicar el menú.
        </p>
      )}
    </>
  );
}

interface BusinessCapabilityToggleProps {
  definition: BusinessCapabilityDefinition;
  checked: boolean;
  disabled?: boolean;
  onChange: (isOn: boolean) => void;
}

function BusinessCapabilityToggle({ definition, checked, disabled, onChange }: BusinessCapabilityToggleProps) {
  const Icon = ICONS[definition.icon] ?? Package;
  return (
    <button
      type="button"
      role="switch"
      aria-checked={checked}
      disabled={disabled}
      onClick={() => onChange(!checked)}
      className="flex items-center gap-3 rounded-card border border-line p-4 text-left enabled:hover:border-muted disabled:opacity-60"
    >
      <Icon size={21} aria-hidden className="shrink-0 text-muted" />
      <span className="min-w-0 flex-1">
        <span className="block font-medium">{definition.title}</span>
        <span className="block text-muted text-small">{definition.description}</span>
      </span>
      <span
        aria-hidden
        className={`relative h-7 w-12 shrink-0 rounded-full transition-colors before:absolute before:top-1 before:left-1 before:size-5 before:rounded-full before:bg-surface before:transition-transform ${checked ? "bg-ink before:translate-x-5" : "bg-muted/40"}`}
      />
    </button>
  );
}
