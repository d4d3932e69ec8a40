/*
 * Reads and changes the gateways, transfer accounts and settings that a store keeps for its
 * buyers' payments. Nearly every change goes through one wrapper, which checks the right, computes
 * the new accounts from the kept ones, stores them and publishes the result to buyers' pages.
 * Connecting and testing a gateway run in steps instead, because the gateway itself has to be
 * asked in between. Whatever adds, removes or switches a connection passes through `chooseMain`,
 * so that the main gateway is one that buyers are offered. Credentials and account numbers are
 * kept sealed and are left out of the answers.
 */
import {
  defaultCatalogPaymentSettings,
  SURCHARGE_ACKNOWLEDGEMENT_VERSION,
} from "../../src/catalog/payments/checkoutSettings";
import { findPaymentProvider, takesSurcharge } from "../../src/catalog/payments/paymentProviders";
import { MOST_TRANSFER_METHODS } from "../../src/catalog/payments/transferMethods/transferMethod";
import { toFields } from "../../src/core/rules/cloudValues";
import { sanitizePlainText } from "../../src/core/rules/text";
import { openGatewayAccount } from "../catalogPayments/gateways";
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
import { catalogPaymentManager, catalogPaymentReader } from "../rights/profileRights";
import type { GatewayAccount } from "../services/gateways";

/**
 * Manages how a store takes its buyers' money: its gateways, its accounts for transfers, and which of them it offers.
 */
export const catalogPaymentSettingsFunctions: FunctionGroup = {
  catalogPaymentGetConnections(request, call) {
    // The right to read is enough here. The other functions ask for the right to manage payments.
    const { place } = openStore(request, call, [catalogPaymentReader]);
    const { settings, connections, transferMethods } = readPaymentAccounts(call.draft, place);
    return {
      settings: { ...defaultCatalogPaymentSettings, ...settings },
      connections: connections.map(({ sealedCredentials, ...connection }) => connection),
      bankAccounts: transferMethods.map(({ sealedNumbers, ...method }) => method),
      // Connecting through the gateway's own page needs https, which only a deployed project has.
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
    // Without an id the account is a new one. An id that isn't found throws, so an account that
    // was deleted meanwhile isn't added again by a late edit.
    const kept = id ? findById(transferMethods, id) : undefined;
    // The limit only concerns additions, so a store with a full list can still edit what it has.
    if (!kept && transferMethods.length >= MOST_TRANSFER_METHODS) {
      throw refuse("Ya registraste cinco métodos para transferencia. Elimina uno para agregar otro.");
    }
    // Gets the kept method too, because the page knows numbers only by their masks and can't send
    // them back.
    const method = readTransferMethod(sent, kept, call);
    // A default method takes that mark from all others, so there is at most one. When a method is
    // edited, its old version is still among `others` and is swapped for the new one below, which
    // keeps its position in the list.
    const others = transferMethods.map((other) => (method.isDefault ? { ...other, isDefault: false } : other));
    const methods = kept ? others.map((other) => (other.id === id ? method : other)) : [...others, method];
    return { ...accounts, transferMethods: methods };
  }),

  catalogPaymentSetBankAccountEnabled: change((accounts, request) => {
    const { id } = findById(accounts.transferMethods, readText(request, "accountId"));
    // Only a real `true` enables. Anything else, such as the text "true" or a missing value,
    // disables.
    const enabled = request.enabled === true;
    const transferMethods = accounts.transferMethods.map((method) =>
      method.id === id ? { ...method, enabled } : method,
    );
    return { ...accounts, transferMethods };
  }),

  catalogPaymentDeleteBankAccount: change((accounts, request) => {
    // Looked up first so that an unknown id is refused. Filtering alone would change nothing and
    // still answer that all went well.
    const { id } = findById(accounts.transferMethods, readText(request, "accountId"));
    return { ...accounts, transferMethods: accounts.transferMethods.filter((method) => method.id !== id) };
  }),

  catalogPaymentConnect: {
    // Checks the right and the request first, then asks the gateway, and stores the connection
    // only if the keys were accepted.
    async inSteps(request, step) {
      const { gateways, account } = await step((call) => {
        const gateways = call.requireService("gateways");
        // Called only for its check: whoever may not manage the payments is refused before the
        // gateway hears of any keys.
        openStore(request, call, [catalogPaymentManager]);
        return { gateways, account: readGatewayAccount(request) };
      });
      await gateways.checkKeys(account);
      // Reads the accounts and checks the right anew in the second step. What was saved while the
      // gateway was answering is therefore not overwritten with an older state.
      const connect = change((accounts, _request, call) => {
        // A store has one connection for each provider, so new keys replace the old connection.
        // The new one has another id and starts disabled, and if the old one was the main gateway,
        // another that is enabled takes its place.
        const others = accounts.connections.filter((other) => other.provider !== account.provider);
        return chooseMain({ ...accounts, connections: [...others, describeConnection(account, call)] });
      });
      return step((call) => connect(request, call));
    },
  },

  catalogPaymentTestConnection: {
    async inSteps(request, step) {
      const { gateways, account } = await step((call) => {
        const gateways = call.requireService("gateways");
        const { place } = openStore(request, call, [catalogPaymentManager]);
        const connection = findConnection(readPaymentAccounts(call.draft, place), request);
        // Throws when the keys can't be decrypted any more. No gateway would accept them then.
        return { gateways, account: openGatewayAccount(call.secrets, connection) };
      });
      // Rejects if the gateway doesn't accept the keys, so reaching the next line is the whole
      // result. Nothing is stored, and the connection keeps its status.
      await gateways.checkKeys(account);
      return { ok: true };
    },
  },

  catalogPaymentSetEnabled: change((accounts, request) => {
    const connection = findConnection(accounts, request);
    const enabled = request.enabled === true;
    // Both checks apply to enabling only. A gateway can be switched off whatever its state.
    if (enabled && connection.status !== "connected") throw refuse("Conecta la pasarela antes de habilitarla.");
    if (enabled && !takesSurcharge(connection.provider)) {
      throw refuse("Bold todavía no confirma los pagos de servidor a servidor, así que no se puede habilitar.");
    }
    return chooseMain(replaceConnection(accounts, { ...connection, enabled }));
  }),

  catalogPaymentSetDefault: change((accounts, request) => {
    const connection = findConnection(accounts, request);
    // Needed because `chooseMain` looks only at enabled gateways. It would pass over a disabled
    // one without a word and keep the previous choice.
    if (!connection.enabled) throw refuse("Habilita la pasarela antes de hacerla la principal.");
    return chooseMain(accounts, connection.id);
  }),

  catalogPaymentDisconnect: change((accounts, request) => {
    const { id } = findConnection(accounts, request);
    return chooseMain({ ...accounts, connections: accounts.connections.filter((connection) => connection.id !== id) });
  }),
};

/**
 * Returns the complete accounts and not just what changed, since the result replaces what was
 * kept. A change refuses by throwing.
 */
type AccountsChange = (accounts: PaymentAccounts, request: PlainRecord, call: FunctionCall) => PaymentAccounts;

/** Wraps a change for those who may manage the store's payments. Buyers' pages are updated in the same transaction. */
function change(decide: AccountsChange): (request: PlainRecord, call: FunctionCall) => PlainRecord {
  return (request, call) => {
    const { place, account } = openStore(request, call, [catalogPaymentManager]);
    // If this throws, neither of the two lines below runs, so the kept accounts and buyers' pages
    // stay as they were.
    const accounts = decide(readPaymentAccounts(call.draft, place), request, call);
    keepPaymentAccounts(call.draft, place, accounts);
    publishCheckout({ root: call.rootDocuments, account }, place, accounts);
    return { ok: true };
  };
}

function readGatewayAccount(request: PlainRecord): GatewayAccount {
  const provider = findPaymentProvider(readText(request, "provider"));
  if (!provider) throw new ServiceError("INVALID_ARGUMENT", "Quorvi no conoce esta pasarela.");
  if (provider.id === "mercadopago") throw refuse("La vinculación con Mercado Pago todavía no está habilitada.");
  const sent = toFields(request.credentials);
  // The provider decides which fields are read, and anything else that was sent is dropped. The
  // order of its fields is kept in `keys`, which `describeConnection` relies on.
  const keys = provider.credentialFields.map(({ key, label }): [string, string] => {
    const value = sanitizePlainText(sent[key], 500);
    if (!value) throw new ServiceError("INVALID_ARGUMENT", `Falta el dato "${label}" de ${provider.label}.`);
    return [key, value];
  });
  // Anything but "production" means the sandbox, so real payments have to be asked for explicitly.
  const environment = request.environment === "production" ? "production" : "sandbox";
  return { provider: provider.id, environment, keys: Object.fromEntries(keys) };
}

/** Describes a new connection. It stays inactive until the store offers it to buyers. */
function describeConnection({ provider, environment, keys }: GatewayAccount, call: FunctionCall): KeptConnection {
  // The first field of a provider serves as the name of the connection, so it has to be one whose
  // ending may be shown. A key "pub_test_4f2a" in the sandbox gives "Cuenta de pruebas ••••4f2a".
  const [publicKey = ""] = Object.values(keys);
  return {
    id: call.newId(),
    provider,
    status: "connected",
    enabled: false,
    isDefault: false,
    environment,
    displayName: `${environment === "production" ? "Cuenta" : "Cuenta de pruebas"} ${maskNumber(publicKey)}`,
    sealedCredentials: call.secrets.sealRecord({ ...keys }),
  };
}

/** Chooses the main gateway among those that are offered: the wanted one, or else the previous one, or the first. */
function chooseMain(accounts: PaymentAccounts, wantedId = ""): PaymentAccounts {
  const offered = accounts.connections.filter(({ enabled }) => enabled);
  // With A and B enabled and A the main one, wanting B gives B, and wanting nothing keeps A. If A
  // is then disabled, it is no longer in `offered`, and B follows as the first that is left.
  const main = offered.find(({ id }) => id === wantedId) ?? offered.find(({ isDefault }) => isDefault) ?? offered[0];
  // Sets the mark anew on every connection, which clears the old one. If none is enabled, `main`
  // is undefined, no id equals it, and the store has no main gateway.
  return { ...accounts, connections: accounts.connections.map((one) => ({ ...one, isDefault: one.id === main?.id })) };
}

function replaceConnection(accounts: PaymentAccounts, changed: KeptConnection): PaymentAccounts {
  return { ...accounts, connections: accounts.connections.map((one) => (one.id === changed.id ? changed : one)) };
}

const findConnection = ({ connections }: PaymentAccounts, request: PlainRecord) =>
  findById(connections, readText(request, "connectionId"));

/**
 * Throws instead of returning undefined, so callers can use the result at once. It also covers the
 * page that still shows a method which was removed elsewhere.
 */
function findById<Item extends { id: string }>(items: readonly Item[], id: string): Item {
  const found = items.find((item) => item.id === id);
  if (found) return found;
  throw new ServiceError("NOT_FOUND", "Este método de pago ya no existe en tu tienda.");
}
