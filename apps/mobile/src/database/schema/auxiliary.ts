import type { Tables } from '@corvane/shared/sync'

export const AUXILIARY_TABLES = {
  /** What the device had written when the server refused it, until somebody decides. */
  drafts: {
    type: 'text indexed',
    bill_no: 'text indexed',
    data: 'text',
    reason: 'text optional',
    server_version: 'text optional',
    conflict_status: 'text optional indexed',
    conflict_table: 'text optional indexed',
    header_record_id: 'text optional indexed',
    source_record_ids: 'text optional',
    snapshot_status: 'text optional indexed',
    created_at: 'time',
    updated_at: 'time',
  },
  ai_conversations: {
    tenant_id: 'text indexed',
    user_id: 'text indexed',
    title: 'text optional',
    summary: 'text optional',
    created_at: 'time',
    updated_at: 'time indexed',
  },
  ai_messages: {
    conversation_id: 'text indexed',
    role: 'text indexed',
    content: 'text',
    turn_json: 'text optional',
    cards_json: 'text optional',
    created_at: 'time indexed',
  },
  /** Never written: the sign-in token stays in secure storage. Older files have the table. */
  sessions: {
    tenant_id: 'text indexed',
    user_id: 'text indexed',
    token: 'text indexed',
    device_id: 'text optional',
    device_type: 'text optional',
    ip_address: 'text optional',
    user_agent: 'text optional',
    expires_at: 'time',
    last_active_at: 'time',
    is_revoked: 'boolean',
    created_at: 'time',
  },
} as const satisfies Tables
