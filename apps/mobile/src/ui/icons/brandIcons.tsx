import Svg, { Circle, Path } from 'react-native-svg'
import { Colors } from '../tokens'

export interface BrandIconProps {
  readonly size?: number | undefined
  readonly color?: string | undefined
}

const MARK = Colors.text.onPrimary

export function WeChatPayIcon({ size = 24, color = Colors.brand.wechatPay }: BrandIconProps) {
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none">
      <Circle cx={12} cy={12} r={10} fill={color} />
      <Path
        d="M12 7c-3.3 0-6 2-6 4.6s2.7 4.6 6 4.6c.7 0 1.3-.1 1.9-.2l2.8 1.5-.6-2.6c1.2-.8 1.9-2 1.9-3.3C18 9 15.3 7 12 7z"
        fill={MARK}
      />
    </Svg>
  )
}

export function AlipayIcon({ size = 24, color = Colors.brand.alipay }: BrandIconProps) {
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none">
      <Circle cx={12} cy={12} r={10} fill={color} />
      <Path d="M12 6.5v11M7 9.5h10M9 13.5h6" stroke={MARK} strokeWidth={2} strokeLinecap="round" />
    </Svg>
  )
}
