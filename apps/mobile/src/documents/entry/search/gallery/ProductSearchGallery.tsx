import { useState } from 'react'
import { AppText } from '../../../../ui/AppText'
import type { BarcodeDisambiguationCandidate } from '../../../../ui/barcodeCandidate'
import { GalleryButtons } from '../../../../ui/gallery/GalleryButtons'
import { GalleryCard } from '../../../../ui/gallery/GalleryCard'
import { GalleryStage } from '../../../../ui/gallery/GalleryStage'
import { BarcodeDisambiguationModal } from '../BarcodeDisambiguationModal'
import { CodePickerDialog } from '../CodePickerDialog'
import { ProductInputBar, type ProductInputBarProps } from '../ProductInputBar'

const noop = () => undefined

/** The ways to put goods on a document, and the questions that scans and photographs lead to. */
export function ProductSearchGallery() {
  return (
    <>
      <GalleryCard title="商品输入栏">
        <GalleryStage>
          <Bar />
          <Bar variant="flat" cameraLabel="拍照" onHangtagPress={noop} hangtagReady />
          <Bar ocrReady={false} onHangtagPress={noop} />
          <Bar disabled />
        </GalleryStage>
      </GalleryCard>
      <GalleryCard title="分辨款号和条码">
        <Questions />
      </GalleryCard>
    </>
  )
}

function Bar(bar: Partial<ProductInputBarProps>) {
  const [text, setText] = useState('')
  return (
    <ProductInputBar
      cameraLabel="扫条码"
      ocrReady
      onCameraPress={noop}
      onSelectPress={noop}
      {...bar}
      searchText={text}
      onSearchTextChange={setText}
    />
  )
}

function Questions() {
  const [question, setQuestion] = useState<'code' | 'barcode' | 'barcodes'>()
  const [answer, setAnswer] = useState('')
  const [isAdding, setAdding] = useState(false)
  const close = () => setQuestion(undefined)
  return (
    <>
      <GalleryButtons
        actions={{
          多个款号: () => setQuestion('code'),
          一个条码: () => setQuestion('barcode'),
          两个条码: () => setQuestion('barcodes'),
        }}
      />
      <AppText role="meta">{`选了 ${answer}`}</AppText>
      <CodePickerDialog
        visible={question === 'code'}
        candidates={['A1024', 'A1024', '26020__一件名字很长以至于一行放不下的轻奢棉线圆领针织衫']}
        onCancel={close}
        onSelect={(code) => {
          setAnswer(code)
          close()
        }}
      />
      <BarcodeDisambiguationModal
        visible={question === 'barcode' || question === 'barcodes'}
        groups={question === 'barcodes' ? GROUPS : GROUPS.slice(0, 1)}
        selectInFlight={isAdding}
        onDismiss={close}
        onSelect={(identity, product) => {
          setAnswer(`${identity} ${product}`)
          setAdding(true)
          setTimeout(() => {
            setAdding(false)
            close()
          }, ADDING_MS)
        }}
      />
    </>
  )
}

const ADDING_MS = 1500

const CANDIDATES: readonly BarcodeDisambiguationCandidate[] = [
  { productBusinessId: 'a', code: 'A1024', retailPrice: 89, inventory: 12 },
  { productBusinessId: 'b', code: '', retailPrice: null, inventory: 0 },
  { productBusinessId: 'c', code: 'C2201', retailPrice: 268, inventory: 3 },
]

const GROUPS = [
  { identity: '6901234567892', candidates: CANDIDATES },
  { identity: '6909876543210', candidates: CANDIDATES },
]
