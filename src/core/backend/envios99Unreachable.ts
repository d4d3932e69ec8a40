/** Stands apart from the client, which a sale without a network never loads. */
export const envios99Unreachable =
  "No pudimos conectar con 99Envios en este momento. Revisa tu conexion o intenta de nuevo.";
