import {
  defaultCatalogPaymentSettings,
  SURCHARGE_ACKNOWLEDGEMENT_VERSION,
} from "../../src/catalog/payments/checkoutSettings";
import {
  type CatalogPaymentProvider,
  findPaymentProvider,
  takesSurcharge,
} from "../../src/catalog/payments/paymentProviders";
import { MOST_TRANSFER_METHODS } from "../../src/catalog/payments/transferMethods/transferMethod";
import { toFields } from "../../src/core/rules/cloudValues";
import { sanitizePlainText } from "../../src/core/rules/text";
import {
  type KeptConnection,
  keepPaymentAccounts,
  type PaymentAccounts,
  readPaymentAccounts,
} from "../catalogPayments/paymentAccounts";
import { publishCheckout } from "../catalogPayments/publishCheckout";
import { readSettings } from "../catalogPayments/readSettings";
import { maskNumber, readTransferMethod } from "../catalogPayments/readTransferMethod";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { openStore } from "../openStore";
import { readText } from "../plainData";
import { catalogPaymentManager, catalogPaymentReader } from "../profileRights";

/** How a store takes its buyers' money: its gateways, its accounts for transfers, and what it offers of them. */
export const catalogPaymentSettingsFunctions: FunctionGroup = {
  catalogPaymentGetConnections(request, call) {
    const { place } = openStore(request, call, [catalogPaymentReader]);
    const { settings, connections, transferMethods } = readPaymentAccounts(call.draft, place);
    return {
      settings: { ...defaultCatalogPaymentSettings, ...settings },
      connections: connections.map(({ sealedCredentials, ...connection }) => connection),
      bankAccounts: transferMethods.map(({ sealedNumbers, ...method }) => method),
      // The gateway's own page has to be reached over https, and so from a deployed project alone.
      providerAvailability: { mercadopago: { oauthEnabled: false, checkoutEnabled: false } },
      surchargeAcknowledgementVersion: SURCHARGE_ACKNOWLEDGEMENT_VERSION,
    };
  },

  catalogPaymentSaveSettings: change((accounts, request) => {
    return { ...accounts, settings: readSettings(toFields(request.settings), accounts.settings) };
  }),

  catalogPaymentSaveBankAccount: change((accounts, request, call) => {
    const { transferMethods } = accounts;
    const sent = toFields(request.account);
    const id = readText(sent, "id");
    const kept = id ? findById(transferMethods, id) : undefined;
    if (!kept && transferMethods.length >= MOST_TRANSFER_METHODS) {
      throw refuse("Ya registraste cinco métodos para transferencia. Elimina uno para agregar otro.");
    }
    const method = readTransferMethod(sent, kept, call);
    const others = transferMethods.map((other) => (method.isDefault ? { ...other, isDefault: false } : other));
    const methods = kept ? others.map((other) => (other.id === id ? method : other)) : [...others, method];
    return { ...accounts, transferMethods: methods };
  }),

  catalogPaymentSetBankAccountEnabled: change((accounts, request) => {
    const { id } = findById(accounts.transferMethods, readText(request, "accountId"));
    const enabled = request.enabled === true;
    const transferMethods = accounts.transferMethods.map((method) =>
      method.id === id ? { ...method, enabled } : method,
    );
    return { ...accounts, transferMethods };
  }),

  catalogPaymentDeleteBankAccount: change((accounts, request) => {
    const { id } = findById(accounts.transferMethods, readText(request, "accountId"));
    return { ...accounts, transferMethods: accounts.transferMethods.filter((method) => method.id !== id) };
  }),

  catalogPaymentConnect: change((accounts, request, call) => {
    const provider = findPaymentProvider(readText(request, "provider"));
    if (!provider) throw new ServiceError("INVALID_ARGUMENT", "Quorvi no conoce esta pasarela.");
    if (provider.id === "mercadopago") throw refuse("La vinculación con Mercado Pago todavía no está habilitada.");
    const connection = connectGateway(provider, request, call);
    const others = accounts.connections.filter((other) => other.provider !== provider.id);
    return chooseMain({ ...accounts, connections: [...others, connection] });
  }),

  catalogPaymentTestConnection: change((accounts, request, call) => {
    const { provider, sealedCredentials } = findConnection(accounts, request);
    // Those that can't be read any more wouldn't pass at any gateway.
    call.secrets.openRecord(sealedCredentials);
    askGateway(provider, call);
    return accounts;
  }),

  catalogPaymentSetEnabled: change((accounts, request) => {
    const connection = findConnection(accounts, request);
    const enabled = request.enabled === true;
    if (enabled && connection.status !== "connected") throw refuse("Conecta la pasarela antes de habilitarla.");
    if (enabled && !takesSurcharge(connection.provider)) {
      throw refuse("Bold todavía no confirma los pagos de servidor a servidor, así que no se puede habilitar.");
    }
    return chooseMain(replaceConnection(accounts, { ...connection, enabled }));
  }),

  catalogPaymentSetDefault: change((accounts, request) => {
    const connection = findConnection(accounts, request);
    if (!connection.enabled) throw refuse("Habilita la pasarela antes de hacerla la principal.");
    return chooseMain(accounts, connection.id);
  }),

  catalogPaymentDisconnect: change((accounts, request) => {
    const { id } = findConnection(accounts, request);
    return chooseMain({ ...accounts, connections: accounts.connections.filter((connection) => connection.id !== id) });
  }),
};

type AccountsChange = (accounts: PaymentAccounts, request: PlainRecord, call: FunctionCall) => PaymentAccounts;

/** For who may manage the store's payments. Buyers' pages learn of it in the same moment. */
function change(decide: AccountsChange): (request: PlainRecord, call: FunctionCall) => PlainRecord {
  return (request, call) => {
    const { place, account } = openStore(request, call, [catalogPaymentManager]);
    const accounts = decide(readPaymentAccounts(call.draft, place), request, call);
    keepPaymentAccounts(call.draft, place, accounts);
    publishCheckout({ root: call.rootDocuments, account }, place, accounts);
    return { ok: true };
  };
}

/** It stays inactive until the store says that buyers may use it. */
function connectGateway(provider: CatalogPaymentProvider, request: PlainRecord, call: FunctionCall): KeptConnection {
  const environment = request.environment === "production" ? "production" : "sandbox";
  const sent = toFields(request.credentials);
  const credentials = provider.credentialFields.map(({ key, label }): [string, string] => {
    const value = sanitizePlainText(sent[key], 500);
    if (!value) throw new ServiceError("INVALID_ARGUMENT", `Falta el dato "${label}" de ${provider.label}.`);
    return [key, value];
  });
  askGateway(provider.id, call);
  const [, publicKey = ""] = credentials[0] ?? [];
  return {
    id: call.newId(),
    provider: provider.id,
    status: "connected",
    enabled: false,
    isDefault: false,
    environment,
    displayName: `${environment === "production" ? "Cuenta" : "Cuenta de pruebas"} ${maskNumber(publicKey)}`,
    sealedCredentials: call.secrets.sealRecord(Object.fromEntries(credentials)),
  };
}

/** The gateway's answer to the store's keys. It knows them all, unless a test wants it to have "refused" them. */
function askGateway(providerId: string, call: FunctionCall): void {
  if (call.wantedOutcome !== "refused") return;
  throw refuse(`${findPaymentProvider(providerId)?.label} no reconoce estas credenciales.`);
}

/** While any gateway is offered one of them is the main one: the wanted one, or else the one that it was, or the first. */
function chooseMain(accounts: PaymentAccounts, wantedId = ""): PaymentAccounts {
  const offered = accounts.connections.filter(({ enabled }) => enabled);
  const main = offered.find(({ id }) => id === wantedId) ?? offered.find(({ isDefault }) => isDefault) ?? offered[0];
  return { ...accounts, connections: accounts.connections.map((one) => ({ ...one, isDefault: one.id === main?.id })) };
}

function replaceConnection(accounts: PaymentAccounts, changed: KeptConnection): PaymentAccounts {
  return { ...accounts, connections: accounts.connections.map((one) => (one.id === changed.id ? changed : one)) };
}

const findConnection = ({ connections }: PaymentAccounts, request: PlainRecord) =>
  findById(connections, readText(request, "connectionId"));

function findById<Item extends { id: string }>(items: readonly Item[], id: string): Item {
  const found = items.find((item) => item.id === id);
  if (found) return found;
  throw new ServiceError("NOT_FOUND", "Este método de pago ya no existe en tu tienda.");
}
