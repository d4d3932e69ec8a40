import { useStore } from "zustand";
import { DrawerField } from "../../../finance/drawer/DrawerField";
import { cashWallet } from "../../../finance/wallets/paymentWallets";
import { WalletField } from "../../../finance/wallets/WalletField";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviDateField } from "../../../ui/controls/QuorviDateField";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { SupplierField } from "../../SupplierField";
import type { InvoiceApplication, ReviewedInvoice } from "../scannerState";
import type { ApplicationMode } from "../scanRequests";
import type { ScannerPartProps } from "../useInvoiceScanner";
import { changeApplication } from "./applicationSteps";
import { findPayingDrawer, listApplications, listPayingDrawers, mayUseApplication } from "./applyInvoice";
import { APPLICATION_FIELDS_ID } from "./OpenPoint";

interface ApplicationFieldsProps extends ScannerPartProps {
  reviewed: ReviewedInvoice;
}

/** Chooses what the invoice does to the store's stock and money. */
export function ApplicationFields(props: ApplicationFieldsProps) {
  const { scanner, shell, rights, texts, reviewed } = props;
  const application = useStore(scanner.store, (state) => state.application);
  const change = (fields: Partial<InvoiceApplication>) => changeApplication(scanner, fields);
  const labels: Record<ApplicationMode, string> = {
    inbound: texts.inboundApplication,
    inventory_only: texts.outboundApplication,
    prepare_pos: "Preparar carrito POS",
    reconcile: texts.reconcileApplication,
  };
  return (
    <section
      id={APPLICATION_FIELDS_ID}
      tabIndex={-1}
      className="grid scroll-mb-32 gap-x-3 gap-y-4 *:min-w-0 @lg:grid-cols-2"
    >
      <LabelledField label={texts.applicationLabel}>
        <QuorviSelect
          modalTitle={texts.applicationLabel}
          value={application.mode}
          options={listApplications(reviewed, shell.restaurantMode).map((mode) => {
            const isAllowed = mayUseApplication({ mode, reconcileTargetType: "sale" }, rights);
            return { value: mode, label: labels[mode], disabled: !isAllowed };
          })}
          onChange={(mode) => change({ mode: mode as ApplicationMode })}
        />
      </LabelledField>
      {reviewed.direction === "inbound" && <PurchaseFields {...props} application={application} change={change} />}
      {application.mode === "reconcile" && <TargetFields {...props} application={application} change={change} />}
      <MissingRights {...props} application={application} />
    </section>
  );
}

interface ChosenFieldsProps extends ApplicationFieldsProps {
  application: InvoiceApplication;
  change: (fields: Partial<InvoiceApplication>) => void;
}

function PurchaseFields({ shell, rights, texts, reviewed, application, change }: ChosenFieldsProps) {
  const { supplierId, accounting, dueDate, walletId } = application;
  return (
    <>
      <SupplierField
        title="Proveedor"
        nobody="Sin proveedor asociado"
        suppliers={shell.suppliers}
        supplierId={supplierId}
        onChange={(chosen) => change({ supplierId: chosen })}
        createSupplier={shell.createSupplier}
        suggestedName={reviewed.issuer.name}
      />
      <LabelledField label="Registro contable">
        <QuorviSelect
          modalTitle="Registro contable"
          value={accounting}
          options={[
            { value: "none", label: texts.paymentNone },
            { value: "paid", label: "Pagada · crear egreso", disabled: !rights.bookFinances },
            { value: "credit", label: "Credito · crear cuenta por pagar", disabled: !rights.bookFinances },
          ]}
          onChange={(chosen) => change({ accounting: chosen as InvoiceApplication["accounting"] })}
        />
      </LabelledField>
      {accounting === "paid" && (
        <WalletField
          money="leaves"
          wallets={shell.wallets}
          value={walletId}
          onChange={(chosen) => change({ walletId: chosen })}
        />
      )}
      {accounting === "paid" && walletId === cashWallet.id && (
        <DrawerField
          money="leaves"
          drawers={listPayingDrawers(reviewed, shell.drawers)}
          shiftId={findPayingDrawer({ reviewed, application }, shell.drawers)}
          choose={(shiftId) => change({ shiftId })}
        />
      )}
      {accounting === "credit" && (
        <LabelledField label="Fecha de vencimiento">
          <QuorviDateField
            modalTitle="Fecha de vencimiento"
            value={dueDate}
            onChange={(day) => change({ dueDate: day })}
          />
        </LabelledField>
      )}
    </>
  );
}

function TargetFields({ rights, texts, application, change }: ChosenFieldsProps) {
  const { reconcileTargetType, reconcileTargetId } = application;
  return (
    <>
      <LabelledField label={texts.reconcileWithLabel}>
        <QuorviSelect
          modalTitle={texts.reconcileWithLabel}
          value={reconcileTargetType}
          options={[
            { value: "sale", label: texts.saleTarget, disabled: !rights.reconcileSale },
            { value: "order", label: texts.orderTarget, disabled: !rights.reconcileOrder },
          ]}
          onChange={(chosen) => change({ reconcileTargetType: chosen as InvoiceApplication["reconcileTargetType"] })}
        />
      </LabelledField>
      <QuorviTextField
        label={texts.targetIdLabel}
        autoComplete="off"
        spellCheck={false}
        value={reconcileTargetId}
        onChange={({ target }) => change({ reconcileTargetId: target.value })}
      />
    </>
  );
}

function MissingRights({ rights, reviewed, application }: Omit<ChosenFieldsProps, "change">) {
  const look = "rounded-control bg-warn-ground px-3 py-2 text-warn @lg:col-span-2";
  return (
    <>
      {!mayUseApplication(application, rights) && (
        <p className={look}>
          El perfil actual puede revisar la factura, pero no tiene el permiso operativo requerido para esta aplicacion.
        </p>
      )}
      {reviewed.direction === "inbound" && application.accounting !== "none" && !rights.bookFinances && (
        <p className={look}>Crear egresos o cuentas por pagar requiere el permiso de finanzas.</p>
      )}
    </>
  );
}
