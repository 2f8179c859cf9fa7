import { StyleSheet } from 'react-native'

const BLUE = '#2563EB'

export const look = StyleSheet.create({
  page: { flexGrow: 1, backgroundColor: '#F3F4F6', padding: 16, alignItems: 'center' },
  column: { width: '100%', maxWidth: 960, gap: 12 },
  header: { flexDirection: 'row', alignItems: 'baseline', gap: 8, paddingVertical: 8 },
  name: { fontSize: 24, fontWeight: '700', color: '#111827' },
  quiet: { fontSize: 14, lineHeight: 20, color: '#4B5563' },
  cards: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  card: {
    flexGrow: 1,
    flexBasis: 320,
    backgroundColor: '#FFFFFF',
    borderRadius: 12,
    padding: 16,
    gap: 8,
  },
  title: { fontSize: 17, fontWeight: '600', color: '#111827' },
  figure: { fontSize: 32, lineHeight: 40, fontWeight: '700', color: '#111827' },
  row: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    borderTopWidth: 1,
    borderTopColor: '#E5E7EB',
  },
  rowText: { flexShrink: 1, fontSize: 16, color: '#111827', fontVariant: ['tabular-nums'] },
  button: {
    minHeight: 44,
    minWidth: 44,
    paddingHorizontal: 12,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
  },
  buttonText: { fontSize: 16, fontWeight: '600', color: BLUE },
  pressed: { opacity: 0.7 },
})
