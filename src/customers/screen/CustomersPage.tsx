import { type ReactNode, useCallback, useEffect, useState } from "react";
import { EmptyList, type ListCompleteness } from "../../ui/EmptyList";
import { useIsWideScreen } from "../../ui/useIsWideScreen";
import { exportCustomerBase } from "../baseFile/customerBaseFile";
import { useCustomerRestore } from "../baseFile/useCustomerRestore";
import { CustomerEditDialog } from "../customerEdit/CustomerEditDialog";
import { NewDinerDialog } from "../customerEdit/NewDinerDialog";
import { CustomerPurchases } from "../customerHistory/CustomerPurchases";
import type { HistoryEntry, StoreHistory } from "../customerHistory/customerHistory";
import type { CustomerSort, ListedCustomer } from "../customerList";
import type { CustomerRecord } from "../customerRecord";
import { CustomerDetail } from "./CustomerDetail";
import { CustomerRows } from "./CustomerRows";
import { CustomersHeader } from "./CustomersHeader";
import type { CustomerReader } from "./customerReader";
import type { CustomersShell } from "./customersShell";
import { getCustomerWords } from "./customerWords";
import { type CustomerFocus, useCustomerFocus } from "./focusedCustomer";
import { useFoundCustomers } from "./useFoundCustomers";

export interface CustomersPageProps extends CustomersShell {
  history: StoreHistory;
  historyOnDevice: ListCompleteness;
  /** Called when somebody looks at a customer's purchases, or sorts by them. The list itself needs none. */
  onHistoryNeeded?: () => void;
  /** Belongs to the open store and is kept between two visits, so that the second one opens at once. */
  reader: CustomerReader;
  customersOnDevice: ListCompleteness;
  customerFocus: CustomerFocus | null;
  onFocusAnswered: () => void;
  /** Called when somebody chooses another customer, which ends the way back to where the first one was asked for. */
  onCustomerChosen: () => void;
  /** Returns to the screen that asked for the customer. False when none did. */
  onBackToSource: () => boolean;
  /** Missing for profiles that may not see orders. */
  onOpenOrder?: (entry: HistoryEntry, customer: ListedCustomer) => void;
  /** Draws what a restaurant knows about a diner's preferences. */
  renderPreferences?: (customer: ListedCustomer) => ReactNode;
  /** Returns to the page that led here. Missing when this page was opened from the menu. */
  onBack?: () => void;
}

/** Lists everybody who buys at the store, with their purchases. */
export function CustomersPage(props: CustomersPageProps) {
  const { restaurantMode, reader, history, activeCustomers } = props;
  const { onHistoryNeeded, onCustomerChosen, onBackToSource } = props;
  const words = getCustomerWords(restaurantMode);
  const isWide = useIsWideScreen();
  const [selectedId, setSelectedId] = useState("");
  const [search, setSearch] = useState({ isOpen: false, query: "" });
  const [sort, setSort] = useState<CustomerSort>("az");
  const [editedId, setEditedId] = useState("");
  const [isRegistering, setIsRegistering] = useState(false);
  const restore = useCustomerRestore(props);

  const customers = reader.merge({ customers: activeCustomers, generalName: words.general });
  const found = useFoundCustomers(reader, { customers, sort, history }, search.query);
  const selected = findById(customers, selectedId);
  const stored = findById(activeCustomers, selectedId);
  // Undefined when another device has deleted the customer meanwhile, which closes the form.
  const edited = findById(activeCustomers, editedId);
  const needsHistory = selected !== undefined || sort === "purchases";
  useEffect(() => {
    if (needsHistory) onHistoryNeeded?.();
  }, [needsHistory, onHistoryNeeded]);

  const showAll = useCallback(() => setSearch({ isOpen: false, query: "" }), []);
  const show = useCallback(
    ({ id }: CustomerRecord) => {
      setSelectedId(id);
      showAll();
    },
    [showAll],
  );
  useCustomerFocus(props.customerFocus, customers, {
    open(customer) {
      show(customer);
      props.onFocusAnswered();
    },
    searchName(name) {
      setSelectedId("");
      setSearch({ isOpen: true, query: name });
    },
  });
  const choose = useCallback(
    ({ id }: ListedCustomer) => {
      onCustomerChosen();
      setSelectedId(id);
      // On a phone the customer replaces the list.
      if (!isWide) setSearch((before) => ({ ...before, isOpen: false }));
    },
    [onCustomerChosen, isWide],
  );
  const close = useCallback(() => {
    if (!onBackToSource()) setSelectedId("");
  }, [onBackToSource]);
  const askToDelete = () =>
    props.setConfirmDialog({
      title: `Eliminar ${words.one}`,
      msg: `¿Seguro que deseas eliminar este ${words.one}? Tendrás 10 segundos para deshacer.`,
      action() {
        if (stored) void props.queueDelete(stored);
        setSelectedId("");
      },
    });

  const isDetailAlone = selected !== undefined && !search.isOpen;
  return (
    <div data-quorvi-customers-root="true" className="flex h-full min-h-0 flex-col bg-surface-2 md:flex-row">
      <div
        className={`flex min-h-0 flex-col border-line bg-surface md:w-1/3 md:min-w-76 md:flex-none md:border-r ${isDetailAlone ? "" : "flex-1"}`}
      >
        <CustomersHeader
          words={words}
          search={search}
          onSearch={setSearch}
          sort={sort}
          onSort={setSort}
          onExport={() => exportCustomerBase(props)}
          onRestore={props.isMaster ? restore.chooseFile : undefined}
          onRegister={restaurantMode ? () => setIsRegistering(true) : undefined}
          onBack={props.onBack}
        />
        <div className={`flex min-h-0 flex-1 flex-col ${isDetailAlone ? "max-md:hidden" : ""}`}>
          <EmptyList
            completeness={found.length > 0 && activeCustomers.length > 0 ? "whole" : props.customersOnDevice}
            loadingText={`Cargando ${words.many}...`}
          >
            <CustomerRows
              customers={found}
              words={words}
              query={search.query}
              selectedId={selectedId}
              onSelect={choose}
              onShowAll={showAll}
              restaurantMode={restaurantMode}
              showNotification={props.showNotification}
            />
          </EmptyList>
        </div>
      </div>
      <div className={`flex min-h-0 min-w-0 flex-1 flex-col ${isDetailAlone ? "" : "max-md:hidden"}`}>
        {selected ? (
          <CustomerDetail
            key={selected.id}
            customer={selected}
            words={words}
            restaurantMode={restaurantMode}
            isMaster={props.isMaster}
            showNotification={props.showNotification}
            onEdit={() => setEditedId(selected.id)}
            onDelete={askToDelete}
            onClose={close}
          >
            {props.renderPreferences?.(selected)}
            <CustomerPurchases
              customer={selected}
              history={history}
              historyOnDevice={props.historyOnDevice}
              reader={reader}
              words={words}
              restaurantMode={restaurantMode}
              onOpenOrder={props.onOpenOrder}
            />
          </CustomerDetail>
        ) : (
          <p className="m-auto p-8 text-muted">Selecciona un {words.one}</p>
        )}
      </div>
      {edited && <CustomerEditDialog shell={props} words={words} customer={edited} onClose={() => setEditedId("")} />}
      {isRegistering && (
        <NewDinerDialog
          shell={props}
          onClose={() => setIsRegistering(false)}
          onRegistered={(diner) => {
            show(diner);
            setIsRegistering(false);
          }}
        />
      )}
      {restore.parts}
    </div>
  );
}

/** Usually nobody is chosen: then the search through all customers is skipped. */
const findById = <Row extends CustomerRecord>(rows: readonly Row[], wanted: string): Row | undefined =>
  wanted ? rows.find(({ id }) => id === wanted) : undefined;
