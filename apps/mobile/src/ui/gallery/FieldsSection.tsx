import { useState } from 'react'
import { DialogField, FormTextField } from '../dialogs/fields'
import { InlineLocalDateWheel } from '../dialogs/InlineLocalDateWheel'
import { GalleryCard } from './GalleryCard'

export function FieldsSection() {
  const [text, setText] = useState('')
  const [day, setDay] = useState(new Date(2024, 0, 31))
  const field = { value: text, onChangeText: setText }
  const filled = { value: '黑色衬衫', onChangeText: setText }
  return (
    <>
      <GalleryCard title="对话框里的字段">
        <DialogField label="加价率" placeholder="例如 1.5" {...field} />
        <DialogField label="颜色名称" {...filled} />
        <DialogField label="有错误" error="这个名称已经用过" {...filled} />
        <DialogField label="不可改" editable={false} {...filled} />
      </GalleryCard>
      <GalleryCard title="表单字段">
        <FormTextField label="供应商名称" {...field} />
        <FormTextField label="商品名称" {...filled} />
      </GalleryCard>
      <GalleryCard title="日期">
        <InlineLocalDateWheel
          label="单据日期"
          value={day}
          latestDay={new Date(2024, 2, 15)}
          onChange={setDay}
        />
      </GalleryCard>
    </>
  )
}
