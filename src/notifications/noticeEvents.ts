/**
 * The notices that a device can show, by type. Each has a text, a priority, a page that it opens, and the time until it
 * can be repeated. Devices send each other these types in push messages, so they mustn't be renamed.
 */
const LOCAL_NOTIFICATION_CATEGORIES = Object.freeze({
  SYNC: "sync",
  BACKUP: "backup",
  SUPPORT: "support",
  CHAT: "chat",
  AUTHORIZATION: "authorization",
  PWA: "pwa",
  INVENTORY: "inventory",
  ORDERS: "orders",
  CUSTOM_ORDERS: "custom_orders",
  SHIPPING: "shipping",
  SYSTEM: "system",
});

/**
 * The values are stored with each notice as plain text. `critical` is used by one type,
 * `inventory_out_of_stock_detected`. A notice whose request and type give no priority gets `info`
 * in `normalizeLocalNotification`.
 */
const LOCAL_NOTIFICATION_PRIORITIES = Object.freeze({
  INFO: "info",
  SUCCESS: "success",
  WARNING: "warning",
  CRITICAL: "critical",
});

/**
 * The union of the values above, not of the keys: "custom_orders" is allowed, "CUSTOM_ORDERS"
 * isn't. A new category has to be added to the object first, and then a group can use it.
 */
type NoticeCategory = (typeof LOCAL_NOTIFICATION_CATEGORIES)[keyof typeof LOCAL_NOTIFICATION_CATEGORIES];
/**
 * Derived in the same way, so a misspelt priority in the list below is a type error. The limit
 * holds for the catalogue alone, since `LocalNotification` takes any string as its priority.
 */
type NoticePriority = (typeof LOCAL_NOTIFICATION_PRIORITIES)[keyof typeof LOCAL_NOTIFICATION_PRIORITIES];

/**
 * One entry of the catalogue. It supplies defaults: `normalizeLocalNotification` takes each text,
 * category, priority, module and page from the request first and turns to the entry only where the
 * request has none. Every lookup returns the same frozen object, so code that needs a variation
 * has to copy it.
 */
export interface LocalNotificationEvent {
  /**
   * Equal to the key under which the entry is found. A request that has this value as its `id` and
   * no `eventType` is also recognised as this type.
   */
  id: string;
  category: NoticeCategory;
  priority: NoticePriority;
  /**
   * Cut to 90 characters when a notice is made from it.
   */
  title: string;
  /**
   * Cut to 220 characters when a notice is made from it. The texts stay general and name no
   * customer, product or amount; details have to come from the request.
   */
  body: string;
  /** True for notices that only people with the matching permission should get. */
  requiresPermission: boolean;
  /**
   * True for every entry at present, as `describeGroup` sets it and no entry overrides it.
   */
  foregroundAllowed: boolean;
  /** True for notices that can also appear as a system notification while the application is closed. */
  backgroundAllowed: boolean;
  /** The page of the application that the notice opens. */
  deeplink: string;
  /**
   * Equal to the id in every entry. Requests without a key of their own therefore share one
   * cooldown for the whole type: two `order_created` notices for different orders within an hour
   * would count as the same one, and the second would be dropped. Callers that report single
   * orders need a key such as `order-4`.
   */
  dedupeKey: string;
  /** The shortest time between two such notices. */
  cooldownMs: number;
  /**
   * Names the part of the application that the notice comes from. It can differ from the category:
   * `discount_authorization_requested` is an authorization, but comes from `pos`.
   */
  sourceModule: string;
}

/**
 * For failed or blocked synchronisation, which is worth repeating sooner than the usual hour.
 */
const HALF_HOUR_MS = 30 * 60_000;
const HOUR_MS = 2 * HALF_HOUR_MS;
/**
 * The longest cooldown that works reliably. `localNotices` deletes stamps after 24 hours whenever
 * it creates a notice, so with a cooldown of two days the same notice could come back after one.
 * Raise `STAMP_LIFETIME_MS` there before using a longer one here.
 */
const DAY_MS = 24 * HOUR_MS;

/**
 * What the entries of a group share. `staysOnDevice` can only be true or absent, and absent means
 * that the notices are about what other people did.
 */
type EventGroup = Pick<LocalNotificationEvent, "category" | "sourceModule" | "deeplink"> & { staysOnDevice?: true };
/**
 * The parts that differ between entries, in a fixed order. `details` replaces any value that the
 * group or the defaults would give, so it is needed only for exceptions.
 */
type EventTexts = [priority: NoticePriority, title: string, body: string, details?: Partial<LocalNotificationEvent>];

/**
 * Describes a group of notices. Those about other people's actions can also reach a closed application. Those that the
 * device creates about itself wait until it is opened.
 */
function describeGroup({ staysOnDevice, ...group }: EventGroup, events: Record<string, EventTexts>) {
  // The order of the spreads decides which value wins: first the group, then the reach and the
  // defaults, and `details` last. For `inventory_low_stock` the reach says `backgroundAllowed:
  // true`, and its details turn that into false. With `details` placed earlier, the exceptions
  // would be overwritten without any error.
  return Object.entries(events).map(([id, [priority, title, body, details]]): LocalNotificationEvent => {
    // One flag decides two fields. An order notice, whose group has no flag, requires a permission
    // and may reach a closed application; `sync_failed`, from a group with the flag, does neither.
    const reach = { requiresPermission: !staysOnDevice, foregroundAllowed: true, backgroundAllowed: !staysOnDevice };
    // Freezing the entry itself is enough, because all its values are strings, numbers or
    // booleans.
    return Object.freeze({
      id,
      priority,
      title,
      body,
      ...group,
      ...reach,
      dedupeKey: id,
      cooldownMs: HOUR_MS,
      ...details,
    });
  });
}

/**
 * One flat list of all groups. To add a type, put it into the group whose category and page fit,
 * and give it details only where it differs. Without a cooldown in its details it waits an hour:
 * `order_created` does, while `sync_failed` waits 30 minutes and `backup_stale` a day. Ids must be
 * unique across groups, which the compiler doesn't check, because each group is an object of its
 * own.
 */
const events = [
  ...describeGroup(
    { category: "support", sourceModule: "support", deeplink: "/?open=support" },
    {
      support_message_received: [
        "info",
        "Nuevo mensaje de soporte",
        "Tienes una respuesta o solicitud de soporte pendiente.",
      ],
      developer_support_message_received: [
        "info",
        "Nuevo mensaje de soporte",
        "Tienes una nueva respuesta en soporte.",
      ],
      support_case_updated: ["info", "Soporte actualizado", "Hay una actualizacion en tu caso de soporte."],
    },
  ),
  ...describeGroup(
    { category: "chat", sourceModule: "internal_chat", deeplink: "/?open=chats" },
    {
      internal_chat_message_received: ["info", "Nuevo mensaje interno", "Hay mensajes pendientes por leer."],
      chat_mention_received: [
        "warning",
        "Te mencionaron en chat",
        "Tienes una mencion nueva en una conversacion interna.",
      ],
      chat_reply_received: ["info", "Respuesta en chat", "Tienes una respuesta nueva en una conversacion interna."],
    },
  ),
  ...describeGroup(
    { category: "authorization", sourceModule: "authorizations", deeplink: "/?open=admin" },
    {
      admin_authorization_requested: [
        "warning",
        "Autorizacion pendiente",
        "Hay una solicitud administrativa por revisar.",
      ],
      profile_invite_device_requested: [
        "warning",
        "Solicitud de acceso a perfiles",
        "Un dispositivo necesita aprobacion para entrar a la tienda.",
        { sourceModule: "profiles" },
      ],
      profile_locked: [
        "warning",
        "Perfil bloqueado por hoy",
        "En un dispositivo del equipo escribieron demasiadas claves equivocadas.",
        { sourceModule: "profiles", deeplink: "/?open=admin&panel=profiles" },
      ],
      discount_authorization_requested: [
        "warning",
        "Descuento por autorizar",
        "Un perfil solicito aprobacion para aplicar un descuento.",
        { sourceModule: "pos" },
      ],
      authorization_approved: ["success", "Autorizacion aprobada", "Tu solicitud administrativa fue aprobada."],
      authorization_rejected: ["warning", "Autorizacion rechazada", "Tu solicitud administrativa fue rechazada."],
    },
  ),
  ...describeGroup(
    { category: "backup", sourceModule: "local_first", deeplink: "/?open=sync", staysOnDevice: true },
    {
      backup_stale: [
        "warning",
        "Backup recomendado",
        "Te recomendamos exportar una copia de seguridad para proteger tus datos locales.",
        { cooldownMs: DAY_MS },
      ],
      local_backup_missing: [
        "warning",
        "Backup pendiente",
        "Aun no hay una copia manual de seguridad en este dispositivo.",
        { cooldownMs: DAY_MS },
      ],
      local_backup_stale: [
        "warning",
        "Backup recomendado",
        "Te recomendamos exportar una copia de seguridad para proteger tus datos locales.",
        { cooldownMs: DAY_MS },
      ],
      backup_completed: ["success", "Backup exportado", "Tu copia de seguridad local fue generada."],
    },
  ),
  ...describeGroup(
    { category: "sync", sourceModule: "local_first", deeplink: "/?open=sync", staysOnDevice: true },
    {
      sync_failed: [
        "warning",
        "Sincronizacion pendiente",
        "Algunos cambios locales requieren revision o reintento.",
        { cooldownMs: HALF_HOUR_MS },
      ],
      outbox_pending: [
        "info",
        "Cambios locales pendientes",
        "Hay operaciones guardadas en este dispositivo pendientes por sincronizar.",
      ],
      outbox_failed: [
        "warning",
        "Pendientes con error",
        "Hay cambios locales que no se pudieron sincronizar.",
        { cooldownMs: HALF_HOUR_MS },
      ],
      local_sync_pending_items: [
        "info",
        "Cambios locales pendientes",
        "Hay operaciones guardadas en este dispositivo pendientes por sincronizar.",
      ],
      local_sync_failed_items: [
        "warning",
        "Sincronizacion con errores",
        "Algunos cambios locales requieren revision o reintento.",
        { cooldownMs: HALF_HOUR_MS },
      ],
      outbox_has_blocked_items: [
        "warning",
        "Pendientes bloqueados",
        "Hay cambios locales bloqueados en el outbox.",
        { cooldownMs: HALF_HOUR_MS },
      ],
    },
  ),
  ...describeGroup(
    { category: "pwa", sourceModule: "pwa", deeplink: "/?open=sync", staysOnDevice: true },
    {
      pwa_offline_ready: [
        "success",
        "Quorvi preparado offline",
        "La app tiene recursos locales listos para trabajar sin conexion.",
      ],
      pwa_persistence_denied: [
        "warning",
        "Persistencia no garantizada",
        "Haz copias de seguridad con mas frecuencia en este navegador.",
        { cooldownMs: DAY_MS },
      ],
    },
  ),
  ...describeGroup(
    { category: "inventory", sourceModule: "inventory", deeplink: "/?open=inventory" },
    {
      inventory_low_stock: [
        "warning",
        "Stock bajo",
        "Hay productos por debajo del umbral configurado.",
        { backgroundAllowed: false },
      ],
      inventory_low_stock_detected: [
        "warning",
        "Stock bajo",
        "Un producto necesita revision de inventario.",
        { cooldownMs: DAY_MS },
      ],
      inventory_out_of_stock_detected: [
        "critical",
        "Producto agotado",
        "Un producto quedo sin stock y necesita revision.",
        { cooldownMs: DAY_MS },
      ],
      inventory_stock_adjustment_requires_attention: [
        "warning",
        "Inventario requiere atencion",
        "Un ajuste de stock necesita revision.",
        { cooldownMs: DAY_MS },
      ],
      inventory_product_sync_failed: [
        "warning",
        "Inventario sin sincronizar",
        "Un producto no pudo sincronizarse correctamente.",
        { cooldownMs: DAY_MS },
      ],
    },
  ),
  ...describeGroup(
    { category: "orders", sourceModule: "orders", deeplink: "/?open=orders" },
    {
      order_created: ["info", "Nuevo pedido", "Hay un pedido nuevo pendiente por revisar."],
      public_customer_form_received: [
        "info",
        "Recibiste un nuevo formulario de cliente",
        "Abre la lista del carrito para revisar la informacion recibida.",
        { sourceModule: "public_customer_form", deeplink: "/?open=pos&panel=catalog-inbox" },
      ],
      order_status_changed: ["info", "Pedido actualizado", "Un pedido tuvo un cambio de estado importante."],
      order_pending_attention: ["warning", "Pedido requiere atencion", "Hay un pedido pendiente por revisar."],
      order_cancelled: ["warning", "Pedido cancelado", "Un pedido fue cancelado y requiere revision."],
      order_ready_for_delivery: [
        "info",
        "Pedido listo para entrega",
        "Un pedido esta listo para continuar con entrega.",
      ],
    },
  ),
  ...describeGroup(
    { category: "custom_orders", sourceModule: "custom_orders", deeplink: "/?open=custom-orders" },
    {
      custom_order_created: ["info", "Nuevo encargo", "Hay un pedido por encargo pendiente por revisar."],
      custom_order_status_changed: ["info", "Encargo actualizado", "Un pedido por encargo cambio de estado."],
      custom_order_pending_attention: [
        "warning",
        "Encargo requiere atencion",
        "Hay un pedido por encargo pendiente por revisar.",
      ],
      custom_order_completed: ["success", "Encargo completado", "Un pedido por encargo fue marcado como completado."],
      custom_order_cancelled: ["warning", "Encargo cancelado", "Un pedido por encargo fue cancelado."],
    },
  ),
  ...describeGroup(
    { category: "shipping", sourceModule: "shipping_99envios", deeplink: "/?open=orders" },
    {
      shipping_quote_failed: ["warning", "Envio requiere atencion", "No se pudo cotizar el envio. Revisa el pedido."],
      shipping_preguide_failed: ["warning", "Guia no generada", "No se pudo completar la pre-guia. Revisa el pedido."],
      shipping_preguide_created: ["success", "Pre-guia lista", "La pre-guia quedo lista para revisar."],
      shipping_cancel_manual_required: [
        "warning",
        "Cancelacion manual requerida",
        "Un envio requiere gestion manual en el proveedor.",
      ],
      shipping_tracking_attention_required: [
        "warning",
        "Envio requiere revision",
        "Hay una novedad de envio que necesita atencion.",
      ],
    },
  ),
];

/**
 * Indexes the list by id; of two entries with the same id, the later one would remain. The object
 * still inherits names such as `constructor`, so look types up with `getLocalNotificationEvent`
 * when the name comes from elsewhere.
 */
export const LOCAL_NOTIFICATION_EVENTS: Readonly<Record<string, LocalNotificationEvent>> = Object.freeze(
  Object.fromEntries(events.map((event) => [event.id, event])),
);

/** Returns null for an unknown type. Types arrive in push messages, whose content can be anything. */
export function getLocalNotificationEvent(eventType: unknown): LocalNotificationEvent | null {
  // A missing type becomes an empty string, which is no key of the catalogue, so the result is
  // null. `findEvent` relies on this when it goes on to try the `id`.
  const id = String(eventType ?? "");
  // Only the catalogue's own keys count. Reading `constructor` directly would return a function,
  // which callers would then take for an entry. The `?? null` never applies at run time, because
  // each own key holds an entry.
  return Object.hasOwn(LOCAL_NOTIFICATION_EVENTS, id) ? (LOCAL_NOTIFICATION_EVENTS[id] ?? null) : null;
}
