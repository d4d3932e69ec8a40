import { Check, ChevronDown, Search } from "lucide-react";
import { type ReactNode, useId, useMemo, useState } from "react";
import { QuorviModal } from "../modal/QuorviModal";
import { FieldButton } from "./FieldButton";
import {
  filterSelectOptions,
  findSelectedOption,
  type GivenOption,
  normalizeSelectOptions,
  readOptionChildren,
  type SelectOption,
} from "./selectOptions";

interface QuorviSelectProps {
  value?: unknown;
  options?: readonly GivenOption[];
  onChange?: (value: string) => void;
  placeholder?: string;
  modalTitle?: string;
  className?: string;
  disabled?: boolean;
  backLayerId?: string;
  backLayerLabel?: string;
  /** Above a modal with a level of its own, a higher one. */
  modalZIndex?: string;
  id?: string;
  name?: string;
  title?: string;
  ariaLabel?: string;
  wrapOptionLabels?: boolean;
}

/** More options than this can't be seen at a glance. */
const SEARCHABLE_FROM = 9;

export function QuorviSelect({
  value = "",
  options,
  onChange,
  placeholder = "Seleccionar",
  modalTitle = "Seleccionar opcion",
  className,
  disabled,
  backLayerId,
  backLayerLabel,
  modalZIndex,
  id,
  name,
  title,
  ariaLabel = modalTitle,
  wrapOptionLabels = false,
}: QuorviSelectProps) {
  const [isOpen, setIsOpen] = useState(false);
  const choices = useMemo(() => normalizeSelectOptions(options), [options]);
  const selected = findSelectedOption(choices, value);
  const close = () => setIsOpen(false);
  const choose = (option: SelectOption) => {
    onChange?.(option.value);
    close();
  };

  return (
    <>
      <FieldButton
        id={id}
        name={name}
        title={title}
        aria-label={selected ? `${ariaLabel}: ${selected.label}` : ariaLabel}
        aria-haspopup="dialog"
        className={className}
        disabled={disabled}
        onClick={() => setIsOpen(true)}
        icon={ChevronDown}
        isEmpty={!selected}
      >
        {selected?.label ?? placeholder}
      </FieldButton>
      <QuorviModal
        isOpen={isOpen}
        onClose={close}
        title={modalTitle}
        maxWidth="sm:max-w-sm"
        backLayerId={backLayerId}
        backLayerLabel={backLayerLabel}
        backLayerPriority={980}
        zIndex={modalZIndex || undefined}
      >
        <OptionList options={choices} selected={selected} onChoose={choose} wrapLabels={wrapOptionLabels} />
      </QuorviModal>
    </>
  );
}

interface OptionListProps {
  options: SelectOption[];
  selected: SelectOption | undefined;
  onChoose: (option: SelectOption) => void;
  wrapLabels: boolean;
}

/** Made anew with each opening, so that it always begins without a search. */
function OptionList({ options, selected, onChoose, wrapLabels }: OptionListProps) {
  const [search, setSearch] = useState("");
  const [blockedMessage, setBlockedMessage] = useState("");
  const searchId = useId();
  const shown = useMemo(() => filterSelectOptions(options, search), [options, search]);
  const tryToChoose = (option: SelectOption) =>
    option.blockedMessage ? setBlockedMessage(option.blockedMessage) : onChoose(option);

  return (
    <div className="flex flex-col gap-3">
      {blockedMessage && (
        <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          {blockedMessage}
        </p>
      )}
      {options.length >= SEARCHABLE_FROM && (
        <div className="relative">
          <label htmlFor={searchId} className="sr-only">
            Buscar opcion
          </label>
          <Search size={17} aria-hidden className="pointer-events-none absolute top-3.5 left-3 text-muted" />
          <input
            id={searchId}
            type="search"
            value={search}
            onChange={(event) => setSearch(event.target.value)}
            placeholder="Buscar..."
            className="h-11 w-full rounded-control border border-line bg-surface pr-3 pl-10 text-input"
          />
        </div>
      )}
      {shown.length ? (
        <ul className="flex max-h-[min(55dvh,28rem)] flex-col gap-2 overflow-y-auto overscroll-contain">
          {shown.map((option) => (
            <li key={option.value}>
              <OptionRow
                option={option}
                isActive={option.value === selected?.value}
                onChoose={tryToChoose}
                wrapLabels={wrapLabels}
              />
            </li>
          ))}
        </ul>
      ) : (
        <p className="py-6 text-center text-muted">No hay opciones que coincidan.</p>
      )}
    </div>
  );
}

interface OptionRowProps {
  option: SelectOption;
  isActive: boolean;
  onChoose: (option: SelectOption) => void;
  wrapLabels: boolean;
}

function OptionRow({ option, isActive, onChoose, wrapLabels }: OptionRowProps) {
  const { label, description, disabled, blockedMessage } = option;
  const passive = `border-line text-ink enabled:hover:border-ink ${blockedMessage ? "bg-surface-2" : "bg-surface"}`;
  return (
    <button
      type="button"
      disabled={disabled}
      aria-disabled={disabled}
      aria-pressed={isActive}
      onClick={() => onChoose(option)}
      className={`flex min-h-11 w-full items-center gap-3 rounded-control border px-3 py-2 text-left disabled:cursor-not-allowed disabled:opacity-40 ${isActive ? "border-ink bg-ink text-app" : passive}`}
    >
      <span className="min-w-0 flex-1">
        <span className={`block font-medium ${wrapLabels ? "break-words" : "truncate"}`}>{label}</span>
        {description && <span className="block text-small opacity-75">{description}</span>}
      </span>
      {isActive && <Check size={17} aria-hidden className="shrink-0" />}
    </button>
  );
}

/** The part of a change event that forms read. */
export interface ValueChange {
  target: { value: string; name: string };
  currentTarget: { value: string; name: string };
}

interface QuorviNativeSelectProps {
  children?: ReactNode;
  value?: unknown;
  onChange?: (change: ValueChange) => void;
  className?: string;
  disabled?: boolean;
  id?: string;
  name?: string;
  "aria-label"?: string;
  title?: string;
  placeholder?: string;
  modalTitle?: string;
  wrapOptionLabels?: boolean;
}

/** Takes the place of a select element in a form: the same options inside, the same change outside. */
export function QuorviNativeSelect({
  children,
  onChange,
  name = "",
  "aria-label": ariaLabel,
  title,
  modalTitle = ariaLabel || title || "Seleccionar opcion",
  ...props
}: QuorviNativeSelectProps) {
  const options = useMemo(() => readOptionChildren(children), [children]);
  const tellChange = (value: string) => {
    const target = { value, name };
    onChange?.({ target, currentTarget: target });
  };
  return (
    <QuorviSelect
      {...props}
      name={name}
      title={title}
      ariaLabel={ariaLabel}
      modalTitle={modalTitle}
      modalZIndex="z-[10020]"
      options={options}
      onChange={tellChange}
    />
  );
}
