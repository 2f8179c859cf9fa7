/**
 * An ordered list of schema changes, run by `migrate` when a database is behind. It skips as many
 * steps as `applied_migration` has rows: with 12 recorded, work starts at index 12, and that step
 * is written down as number 13. All pending steps share one transaction, so a failing one undoes
 * those that ran before it in the same start. Tables of synced rows, such as `customers`, aren't
 * created here: `addSyncedTables` runs after the last step, so in a new database no step finds
 * them. Some steps also delete rows or drop indexes, and so must run once at their place, not
 * again later.
 */
export interface Migration {
  /**
   * Stored beside the number and compared at each start, before any step runs. The name recorded
   * under a number must equal the one at that place: if row 3 says "media", `known[2]` must be
   * "media". A step put in ahead of it would move "media" to index 3, and a database that has it
   * already would be refused with `database_newer`. That message quotes the recorded name, so it
   * should mean something to whoever starts the server. The comparison goes by place, so nothing
   * here depends on names being unique.
   */
  readonly name: string
  /**
   * One or more statements, separated by semicolons and sent without parameters, so values have to
   * be literals. They run inside a transaction, which rules out such things as `create index
   * concurrently`, and on both the embedded database and a PostgreSQL server. A new `not null`
   * column needs a default or an emptied table, or the step fails where rows exist. A table must
   * be created after those it references: `copyTables` follows the order of creation, too.
   * Backslashes are doubled for the template literal: `\\_` arrives as `\_`, which `like` takes as
   * a plain underscore instead of any character.
   */
  readonly statements: string
}

/**
 * The schema, step by step; a step's number is its place here. New steps go to the end, and one
 * that has left the house is never changed, renamed or removed.
 */
export const migrations: readonly Migration[] = [
  {
    name: 'tenant clock',
    statements: `
      create table tenant_clock (
        tenant_id text primary key,
        last_stamp bigint not null
      )`,
  },
  {
    name: 'accounts',
    statements: `
      create table account (
        user_id text primary key,
        phone text not null unique,
        password_hash text,
        inviter_phone text,
        created_at timestamptz not null default now()
      );
      create table session (
        token_hash text primary key,
        user_id text not null,
        used_at timestamptz not null default now()
      );
      create index session_by_user on session (user_id);
      create table sms_code (
        phone text primary key,
        code_hash text not null,
        tries integer not null default 0,
        expires_at timestamptz not null
      );
      create table attempt (
        subject text primary key,
        count integer not null,
        forgotten_at timestamptz not null
      );
      create table invitation (
        id text primary key,
        tenant_id text not null,
        inviter_id text not null,
        phone text not null,
        name text not null,
        created_at timestamptz not null default now(),
        unique (tenant_id, phone)
      );
      create index invitation_by_phone on invitation (phone);
      create table invitation_shop (
        invitation_id text not null references invitation on delete cascade,
        shop_id text not null,
        role_id text not null,
        is_default boolean not null,
        primary key (invitation_id, shop_id)
      );
      create table tenant_settings (
        tenant_id text primary key,
        settings jsonb not null
      )`,
  },
  {
    name: 'media',
    statements: `
      create table media_asset (
        id text primary key,
        tenant_id text not null,
        scope text not null,
        mime_type text not null,
        size_bytes integer not null,
        width integer,
        height integer,
        is_ready boolean not null default false,
        created_at timestamptz not null default now()
      );
      create index media_asset_unfinished on media_asset (created_at) where not is_ready`,
  },
  {
    name: 'shared stamps',
    // Rows of one document share a stamp now. The indexes come back with the tables, without being unique.
    statements: `
      do $$
      declare stale text;
      begin
        for stale in
          select indexname from pg_indexes
          where schemaname = current_schema() and indexname like '%\\_by\\_stamp'
        loop
          execute format('drop index %I', stale);
        end loop;
      end $$`,
  },
  {
    name: 'confirmed phones',
    statements: 'alter table account add is_confirmed boolean not null default true',
  },
  {
    name: 'unused stamps',
    statements: `
      create table unused_stamps (
        tenant_id text not null,
        after_stamp bigint not null,
        until_stamp bigint not null,
        primary key (tenant_id, after_stamp)
      )`,
  },
  {
    name: 'customer statements',
    statements: `
      create table customer_statement (
        id text primary key,
        token_hash text not null unique,
        tenant_id text not null,
        shop_id text not null,
        customer_id text not null,
        snapshot jsonb not null,
        created_by text not null,
        created_at timestamptz not null default now(),
        expires_at timestamptz not null
      );
      create index customer_statement_by_expiry on customer_statement (expires_at)`,
  },
  {
    name: 'customer orders and document tickets',
    statements: `
      create table customer_order_request (
        id text primary key,
        tenant_id text not null,
        shop_id text not null,
        customer_id text not null,
        client_request_id text not null,
        remark text,
        items jsonb not null,
        status text not null default 'submitted',
        submitted_at timestamptz not null default now(),
        claimed_by text,
        claimed_device text,
        claim_expires_at timestamptz,
        sales_order_bill_no text,
        unique (tenant_id, client_request_id)
      );
      create index customer_order_request_waiting
        on customer_order_request (tenant_id, shop_id, submitted_at) where status = 'submitted';
      create table document_ticket (
        token_hash text primary key,
        tenant_id text not null,
        shop_id text not null,
        bill_no text not null,
        created_by text not null,
        expires_at timestamptz not null
      );
      create index document_ticket_by_expiry on document_ticket (expires_at)`,
  },
  {
    name: 'customer bindings',
    statements: `
      create table customer_binding (
        tenant_id text not null,
        customer_id text not null,
        is_following boolean not null,
        authorized_at timestamptz not null default now(),
        primary key (tenant_id, customer_id)
      );
      create table customer_invitation (
        token_hash text primary key,
        tenant_id text not null,
        customer_id text not null,
        expires_at timestamptz not null
      );
      create index customer_invitation_by_customer on customer_invitation (tenant_id, customer_id)`,
  },
  {
    name: 'new arrivals',
    statements: `
      create table new_arrival_post (
        id text primary key,
        tenant_id text not null,
        shop_id text not null,
        created_by text not null,
        title text not null,
        description text,
        marketplace text,
        category text,
        shop_address text,
        media_asset_ids jsonb not null,
        view_count integer not null default 0,
        published_at timestamptz not null default now()
      );
      create index new_arrival_post_by_time on new_arrival_post (published_at desc, id desc)`,
  },
  {
    name: 'known devices',
    statements: "alter table account add devices text[] not null default '{}'",
  },
  { name: 'codes without tries', statements: 'alter table sms_code drop tries' },
  {
    name: 'attempts by expiry',
    statements: 'create index attempt_by_expiry on attempt (forgotten_at)',
  },
  {
    name: 'tokens of customers',
    // Whoever has accepted before has none, and couldn't see that they need another invitation.
    statements: `
      delete from customer_binding;
      alter table customer_binding add token_hash text not null;
      create unique index customer_binding_by_token on customer_binding (token_hash, tenant_id)`,
  },
  {
    name: 'inviters of customers',
    // Nobody knows who made the open ones. Another costs a look at the customer's page.
    statements: `
      delete from customer_invitation;
      alter table customer_invitation add inviter_id text not null`,
  },
]
