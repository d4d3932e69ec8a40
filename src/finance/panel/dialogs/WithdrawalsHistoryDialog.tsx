import { useMemo, useRef, useState } from "react";
import type { BalanceAccount } from "../../../core/rules/financeMovements";
import { FilterChip } from "../../../ui/controls/FilterChip";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviDateField } from "../../../ui/controls/QuorviDateField";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../../ui/ScreenLoading";
import { readCapitalWithdrawalReasons } from "../../withdrawalReasons";
import type { FinancePanel } from "../financePanel";
import { confirmDeleteFinanceWithdrawal, getAccountWord } from "../operations/withdrawal";
import {
  filterWithdrawals,
  listReasonChips,
  listWithdrawals,
  NO_WITHDRAWAL_FILTERS,
  type WithdrawalFilters,
} from "../operations/withdrawalHistory";
import { WithdrawalRows } from "./WithdrawalRows";

interface WithdrawalsHistoryDialogProps {
  panel: FinancePanel;
  account: BalanceAccount;
}

export function WithdrawalsHistoryDialog({ panel, account }: WithdrawalsHistoryDialogProps) {
  const { financeMovements, known } = panel.figures;
  const { restaurantMode } = panel.shell.settings;
  const [filters, setFilters] = useState(NO_WITHDRAWAL_FILTERS);
  const withdrawals = useMemo(() => listWithdrawals(financeMovements, account), [financeMovements, account]);
  const rows = useMemo(() => filterWithdrawals(withdrawals, filters), [withdrawals, filters]);
  const savedReasons = useSavedReasons(panel, account);
  return (
    <QuorviModal
      isOpen
      onClose={() => panel.show({ withdrawals: null })}
      title={getTitle(account, restaurantMode)}
      maxWidth="sm:max-w-3xl"
      backLayerId="finance:withdrawals"
      backLayerLabel="Retiros"
      backLayerPriority={930}
    >
      {known === "all" ? (
        <div className="flex flex-col gap-3">
          <QuorviPrimaryButton onClick={() => panel.show({ withdrawalForm: account })}>
            Registrar retiro de {getAccountWord(account, restaurantMode)}
          </QuorviPrimaryButton>
          <WithdrawalFilterFields
            filters={filters}
            onChange={(change) => setFilters({ ...filters, ...change })}
            chips={listReasonChips(withdrawals, savedReasons, filters.search)}
          />
          <WithdrawalRows
            rows={rows}
            onDelete={({ record }) => confirmDeleteFinanceWithdrawal(panel, record)}
            onOpenDebts={() => panel.show({ withdrawals: null, debts: true })}
          />
        </div>
      ) : (
        <ScreenLoading label="Cargando retiros..." />
      )}
    </QuorviModal>
  );
}

function getTitle(account: BalanceAccount, restaurantMode: boolean): string {
  if (account === "capital") return "Retiros de Capital";
  return restaurantMode ? "Retiros de utilidad" : "Retiros de Ganancia";
}

/** Reads the saved reasons again after each withdrawal, which may have added one. */
function useSavedReasons({ shell, windows }: FinancePanel, account: BalanceAccount): readonly string[] {
  const { activeStoreId } = shell.settings;
  const isFormOpen = windows.withdrawalForm !== null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are read again after each form
  return useMemo(
    () => (account === "capital" ? readCapitalWithdrawalReasons(activeStoreId) : []),
    [account, activeStoreId, isFormOpen],
  );
}

interface WithdrawalFilterFieldsProps {
  filters: WithdrawalFilters;
  onChange: (change: Partial<WithdrawalFilters>) => void;
  chips: readonly string[];
}

function WithdrawalFilterFields({ filters, onChange, chips }: WithdrawalFilterFieldsProps) {
  const searchField = useRef<HTMLInputElement>(null);
  const { day, search, reason } = filters;
  return (
    <>
      <div className="grid gap-2 sm:grid-cols-[12rem_1fr]">
        <QuorviDateField
          placeholder="Fecha"
          modalTitle="Filtrar retiro por fecha"
          value={day}
          onChange={(chosen) => onChange({ day: chosen })}
        />
        <SearchInput
          ref={searchField}
          label="Buscar motivo, administrador o valor"
          placeholder="Buscar motivo, administrador o valor"
          value={search}
          onSearch={(text) => onChange({ search: text })}
          boxClassName="min-w-0"
          className={`${FIELD_STYLE} pr-11 pl-10`}
        />
      </div>
      {(chips.length > 0 || reason) && (
        <section aria-label="Motivos" className="flex flex-col gap-2 rounded-card border border-line p-3">
          <div className="flex min-h-9 items-center justify-between gap-3">
            <h3 className="font-medium text-small">Motivos</h3>
            {(day || search || reason) && (
              <button
                type="button"
                onClick={() => onChange(NO_WITHDRAWAL_FILTERS)}
                className="min-h-9 rounded-control px-2 font-medium text-small underline underline-offset-2 pointer-coarse:min-h-11"
              >
                Limpiar filtros
              </button>
            )}
          </div>
          <div className="flex flex-wrap gap-2">
            {reason && (
              <FilterChip aria-pressed onClick={() => onChange({ reason: "" })}>
                {reason} ×
              </FilterChip>
            )}
            {chips
              .filter((chip) => chip !== reason)
              .map((chip) => (
                <FilterChip key={chip} onClick={() => onChange({ reason: chip })}>
                  {chip}
                </FilterChip>
              ))}
          </div>
        </section>
      )}
    </>
  );
}
