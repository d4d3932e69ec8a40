/** What the cloud says of one platform's saved settings. */
export interface AggregatorReadiness {
  id: string;
  /** One of `aggregatorConnectionStatusLabels`, or one of a newer version. */
  connectionStatus: string;
  /** How much of the menu the platform's products stand for. */
  mappingCoveragePercent: number;
  /** Of the platform's products, those that stand for several dishes. */
  duplicateProviderIds: string[];
  /** Orders can come in. */
  ready: boolean;
}

export const aggregatorConnectionStatusLabels: Partial<Record<string, string>> = {
  connected: "Conectado por backend",
  provider_onboarding_required: "Falta alta/credenciales backend",
  not_requested: "No solicitado",
};
