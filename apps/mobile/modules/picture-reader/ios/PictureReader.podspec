Pod::Spec.new do |s|
  s.name           = 'PictureReader'
  s.version        = '1.0.0'
  s.summary        = 'Reads the codes and the text on a picture'
  s.license        = { type: 'Proprietary' }
  s.author         = 'Corvane'
  s.homepage       = 'https://corvane.invalid'
  s.source         = { path: '.' }
  s.platforms      = { ios: '16.4' }
  s.swift_version  = '5.9'
  s.static_framework = true
  s.source_files   = '*.swift'
  s.dependency 'ExpoModulesCore'
end
