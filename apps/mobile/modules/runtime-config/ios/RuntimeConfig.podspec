Pod::Spec.new do |s|
  s.name           = 'RuntimeConfig'
  s.version        = '1.0.0'
  s.summary        = 'Which server the application belongs to and which version is installed'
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
